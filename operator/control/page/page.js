/** Turns each form of the control page into a command, and shows what holds now and what was asked. */
const at = (id) => document.getElementById(id)
const scenario = (change) => ({ type: 'scenario', change })
/** An empty field stands for what the operator does by itself. */
const number = (text) => (text === '' ? undefined : Number(text))

/**
 * Loaded before the handlers below are attached, since the article form looks up households here.
 * If this request fails, the rest of the script does not run.
 */
const choices = await ask('choices')
let state

/** The fields of an account that the operator serves. */
const inOrder = {
  accountStatus: 'REGISTERED',
  switchedInstanceCause: '',
  inAllowedCountry: true,
  registrationRefused: false,
  blocked: false,
}

/** The command of each form, by the form's id and from its fields. */
const commands = {
  reset: () => ({ type: 'reset' }),
  // The empty choice becomes null, which the operator takes as no maintenance.
  maintenance: ({ value }) => scenario({ maintenance: value || null }),
  // The field's value is itself the command's type, so it must name a command that needs no
  // further fields.
  identity: ({ type }) => ({ type }),
  playSessions: ({ value }) => scenario({ playSessions: value === 'true' }),
  update: ({ version }) => scenario({ updateVersion: version }),
  // The operator adds account changes to earlier ones. Starting from `inOrder` takes back what the
  // last choice set: after `blocked: true`, choosing another state sends `blocked: false` along
  // with it.
  account: ({ customer, change }) =>
    scenario({ accounts: { [customer]: { ...inOrder, ...JSON.parse(change) } } }),
  // Sent without `inOrder`, so that another library leaves the account's status as it is.
  library: ({ customer, change }) => scenario({ accounts: { [customer]: JSON.parse(change) } }),
  hugeLibrary: ({ titles, categories }) =>
    scenario({ hugeLibrary: { titles: Number(titles), categories: Number(categories) } }),
  article({ action, article, customer }) {
    // The operator replaces the list of withdrawn titles as a whole, so the new one is made from
    // the state last shown. Taking the article out first keeps it from being listed twice.
    const others = state.scenario.withdrawn.filter((id) => id !== article)
    if (action === 'withdraw') return scenario({ withdrawn: [...others, article] })
    if (action === 'restore') return scenario({ withdrawn: others })
    if (action === 'provide-anew') return { type: action, article }
    const { household } = choices.customers.find(({ id }) => id === customer)
    return { type: action, article, household }
  },
  madeUp: ({ article, fragments, bytes }) => ({
    type: 'provide-anew',
    article,
    madeUp: { fragments: Number(fragments), bytes: Number(bytes) },
  }),
  licence({ type, seconds, status, code }) {
    // All kinds are worked out, but only the chosen one is sent, so NaN from the others' empty
    // fields does no harm. A kind without an entry here adds nothing to its `type`.
    const details = {
      lasts: { seconds: Number(seconds) },
      usable: { until: null },
      expired: { since: Date.now() - 1000 },
      refused: { status: Number(status), code: Number(code), message: 'Refused on request' },
    }
    return scenario({ licence: type ? { type, ...details[type] } : null })
  },
  fault({ address, method, type, status, pageStatus, code, after, length, to, delay, times }) {
    // `JSON.stringify` drops undefined fields, so an empty field counts as not given. An empty
    // length becomes null instead, which is sent and asks for an answer without a length.
    const details = {
      refuse: { status: Number(status), code: number(code) },
      page: { status: number(pageStatus) },
      cut: { after: number(after) },
      length: { value: number(length) ?? null },
      redirect: { to: to || undefined },
    }
    // Without a kind the fault has no outcome, and can still carry a delay.
    const outcome = type ? { type, ...details[type] } : undefined
    const fault = {
      address,
      method: method || undefined,
      times: number(times),
      delay: number(delay),
      outcome,
    }
    return { type: 'fault', fault }
  },
  endFaults: () => ({ type: 'end-faults' }),
  clearJournal: () => ({ type: 'clear-journal' }),
}

async function ask(path, options) {
  // Paths are relative to the page, so it has to be opened as `/control/` with the final slash:
  // `state` then means `/control/state`.
  const answer = await fetch(path, options)
  if (!answer.ok) throw new Error((await answer.json()).message)
  return answer.json()
}

function say(text, kind = '') {
  at('outcome').textContent = text
  at('outcome').className = kind
}

document.addEventListener('submit', async (event) => {
  event.preventDefault()
  const form = event.target
  // The form's id selects the command. Passing the submitter adds the name and value of the
  // pressed button, which FormData leaves out otherwise.
  const command = commands[form.id](Object.fromEntries(new FormData(form, event.submitter)))
  const headers = { 'Content-Type': 'application/json' }
  try {
    showState(await ask('commands', { method: 'POST', headers, body: JSON.stringify(command) }))
    say(`Fait : ${event.submitter.textContent.toLowerCase()}`)
  } catch (error) {
    say(`Refusé : ${error.message}`, 'unusual')
  }
  if (['reset', 'clear-journal'].includes(command.type)) at('journal').replaceChildren()
})

/** Only the fields of the chosen kind are of use. */
function showFields(form) {
  // Labels without `data-for` belong to every kind and stay visible. Hidden fields are still
  // submitted; the command picks out those it needs.
  for (const label of form.querySelectorAll('[data-for]'))
    label.hidden = label.dataset.for !== form.elements.type.value
}
for (const form of [at('licence'), at('fault')]) {
  form.addEventListener('change', () => showFields(form))
  showFields(form)
}

/**
 * Also keeps the state for the article form, which works out the next list of withdrawn titles
 * from it.
 */
function showState(next) {
  state = next
  const { maintenance, licence, playSessions, withdrawn, updateVersion, accounts } = state.scenario
  // Takes the wording from the form's own options, so that the summary and the form use the same
  // words.
  const label = (form, name, value) =>
    [...at(form).elements[name].options].find((option) => option.value === value)?.text.trim()
  const json = (value) => JSON.stringify(value)
  const sessions = Object.entries(state.openPlaySessions)
  // Each row has a name, a text and a mark for what differs from an ordinary day. A count of 0,
  // null or false leaves the row plain.
  const rows = [
    ['Maintenance', label('maintenance', 'value', maintenance ?? ''), maintenance],
    ['Licences', label('licence', 'type', licence?.type ?? ''), licence],
    ['Titres retirés', withdrawn.join(', ') || 'aucun', withdrawn.length],
    [
      'Clients changés',
      Object.entries(accounts)
        .map(([id, change]) => `${id} ${json(change)}`)
        .join(' ; ') || 'aucun',
      Object.keys(accounts).length,
    ],
    ['Pannes à venir', state.faults.map(json).join(' ; ') || 'aucune', state.faults.length],
    [
      'Sessions de lecture',
      playSessions
        ? sessions.map(([id, { video }]) => `${id} (${video})`).join(', ') || 'aucune ouverte'
        : 'absentes',
      !playSessions,
    ],
    ['Version proposée', updateVersion],
  ]
  at('now').replaceChildren(
    ...rows.flatMap(([name, text, unusual]) => {
      const [term, value] = [document.createElement('dt'), document.createElement('dd')]
      term.textContent = name
      value.textContent = text
      if (unusual) value.className = 'unusual'
      return [term, value]
    }),
  )
}

const longestTable = 300
let last = 0

/** Shows the new requests. Those that are still running are asked for again next time. */
async function followJournal() {
  const entries = await ask(`journal?after=${last}`)
  const running = entries.find(({ endedAt }) => endedAt === null)
  // Goes back to just before the first request still running. If 5 and 7 have ended but 6 has not,
  // `last` becomes 5, and 6 and 7 come again next time. Without new entries it stays.
  last = running ? running.number - 1 : (entries.at(-1)?.number ?? last)
  for (const entry of entries.slice(-longestTable)) {
    // An entry that comes again replaces its old row. As those after it come again too, the newest
    // stays on top.
    at(`entry-${entry.number}`)?.remove()
    at('journal').prepend(row(entry))
  }
  while (at('journal').rows.length > longestTable) at('journal').lastElementChild.remove()
}

function row({ number, startedAt, endedAt, method, address, status, remarks, headers, body }) {
  const line = document.createElement('tr')
  line.id = `entry-${number}`
  // New rows obey the filter at once. The address is kept on the row so that later typing can
  // filter it again.
  line.hidden = !address.includes(at('filter').value)
  line.dataset.address = address
  const request = document.createElement('details')
  const [title, content] = [document.createElement('summary'), document.createElement('pre')]
  title.textContent = `${method} ${address}`
  content.textContent = [...Object.entries(headers).map((header) => header.join(': ')), '', body].join('\n')
  request.append(title, content)
  const time = new Date(startedAt).toLocaleTimeString('fr')
  const duration = endedAt ? `${endedAt - startedAt} ms` : '…'
  // Strings and numbers are appended as text, so markup in a request is shown as it was sent.
  for (const cell of [number, time, request, status ?? '', duration, remarks.join(' ; ')])
    line.insertCell().append(cell)
  if (remarks.length) line.lastElementChild.className = 'unusual'
  return line
}

at('filter').addEventListener('input', ({ target }) => {
  for (const line of at('journal').rows) line.hidden = !line.dataset.address.includes(target.value)
})

async function refresh() {
  showState(await ask('state'))
  await followJournal()
}

await refresh()
for (const select of document.querySelectorAll('select[name=customer]'))
  select.append(...choices.customers.map(({ id, name }) => new Option(name, id)))
for (const select of document.querySelectorAll('select[name=article]'))
  select.append(...choices.articles.map(({ id, title }) => new Option(`${title} (${id})`, id)))
// A failed round is dropped and the next one tries again, so the page carries on once the operator
// answers again.
setInterval(() => refresh().catch(() => undefined), 2000)
