/** Sign-in, sign-out and what lies between them in the running application: its windows, its services, its log. */
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { KeyInput, Page } from 'puppeteer-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { makeCertificate } from '../operator/certificate/self-signed'
import {
  answerFirstQuestion,
  becomes,
  eventually,
  tellNetwork,
  temporaryHome,
  type Application,
  type TemporaryHome,
} from './application'
import { testOperator, type TestOperator } from './operator'
import { withStore } from './window-store'

let operator: TestOperator
let home: TemporaryHome
let application: Application
let window: Page

beforeAll(async () => {
  operator = await testOperator()
})
afterAll(() => operator.close())
beforeEach(async () => {
  // Faults, scenarios and the journal live in the operator, which all tests share, so it is reset
  // before the application can ask it anything.
  await operator.control.do({ type: 'reset' })
  // With a new home for each test, nobody is signed in and the first question is asked again.
  home = await temporaryHome()
  await start()
  await answerFirstQuestion(window)
})
afterEach(async () => {
  // The application stops before its home is removed, as it keeps its log and its data there.
  await application.stop()
  await home.remove()
})

async function start(): Promise<void> {
  // A second call within a test is a restart on the same home, which finds what the earlier run
  // has stored. It also replaces application and window, which the helpers read at each call; a
  // page kept from before is dead.
  application = await operator.startApplication(home.path)
  window = await application.page('/index.html')
}

/** The name of the screen, which is the page's title, and how many messages lie over it. */
const shows = (screen: string, messages = 0) =>
  becomes([screen, messages], () =>
    window.evaluate(() => [document.title, document.querySelectorAll('.message-overlay').length]),
  )

const WELCOME = 'LoginScreen/welcome'
const WITHOUT_NETWORK = 'LoginScreen/offline'
const MY_VIDEOS = 'Home/videos/categories'
/** A user with a single category skips the list of categories. */
const ONLY_CATEGORY = 'Home/videos/categories/category'
const DOWNLOADS = 'Home/downloads/categories'

/** The library of this user is on the screen. */
async function greets(name: string, videos?: number, screen = MY_VIDEOS): Promise<void> {
  // Without a number of videos, both sides leave the count out: the comparison is ["Basile
  // Montaubray"] with a list of the name alone, instead of ["Camille Tressange", 6] with name and
  // count.
  await becomes([name, ...(videos === undefined ? [] : [videos])], async () => {
    const [identity, count] = await withStore(window, (store) => {
      const user = store.getters['Authentication/currentUser']
      return [user?.identity, store.getters['Contents/getAllVideos'](user, false).length] as const
    })
    // Before the sign-in the identity is undefined, which matches no name, so the waiting goes on.
    return [identity!, ...(videos === undefined ? [] : [count])]
  })
  await shows(screen)
  await says(name)
}

const says = (text: string) =>
  eventually(`the window says ${text}`, () =>
    window.$eval('#app', (app, wanted) => (app as HTMLElement).innerText.includes(wanted) || undefined, text),
  )

/** Presses the button with this label. */
async function press(label: string): Promise<void> {
  const button = await eventually(`the button ${label}`, async () => {
    // A part of the label is enough, and the first enabled match wins. A disabled button is passed
    // over and looked for again later.
    for (const each of await window.$$('button:not(:disabled)')) {
      if ((await each.evaluate((element) => element.innerText)).includes(label)) return each
    }
    return undefined
  })
  await button.click()
}

/** Chooses an item of the application's menu by its keys, once it can be chosen. */
async function choose(item: string, ...keys: KeyInput[]): Promise<void> {
  // Keys that are pressed while the item is disabled would be lost, hence the wait. A window whose
  // shell is not there yet counts as disabled.
  await window.waitForFunction((id) => globalThis.window.shell?.callSync('menu.item', id)?.enabled, {}, item)
  for (const key of keys) await window.keyboard.down(key)
  // Modifiers go down first and come up last, as with a hand on the keyboard.
  for (const key of keys.toReversed()) await window.keyboard.up(key)
}
const refresh = () => choose('refreshcontent', 'Control', 'r')
const signOut = () => choose('disconnect_account', 'Control', 'Shift', 'D')
const changeAccount = () => choose('change_account', 'Control', 'Shift', 'C')

/** Chooses a customer in the sign-on window, which then closes by itself. */
async function signOnAs(customer: string): Promise<void> {
  const signOn = await application.page('/sso/page')
  await (await signOn.waitForSelector(`button[value=${customer}]`))!.click()
  // Also waits while the sign-on window leads through other pages of the service, since any
  // address with /sso/ counts as open.
  await eventually('the sign-on window closes', async () =>
    (await application.pages()).every((page) => !page.url().includes('/sso/')) ? true : undefined,
  )
}

/** What was asked of the operator, but for pictures and statistics. */
const requests = async () =>
  (await operator.control.journal()).filter(
    ({ address }) => !/^\/(images|updates|gid|analytics)/.test(address),
  )

const log = () => readFile(join(home.userData, 'log.txt'), 'utf8')

test('a user signs in, finds his titles, is known at the next start, and signs out', async () => {
  await shows(WELCOME)
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)

  const catalogue = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
  // Rows stand in the order of the requests. The first column tells by what the application
  // identifies itself: by token, by cookie or not at all.
  const signIn: [who: string, address: string][] = [
    ['cookie', '/sso/identity/?serv=WNXSVC&info=sau&drelm-cooses&drelm-mco=MCO=XYZ'],
    ['cookie', '/tvinit/token?rightNature=NATIVE&originId=12U&rightType=INTERNET'],
    ['token', '/cadmo/v12/auth/accountToken?applicationFamily=PC12'],
    ['token', '/cadmo/v12/auth/accountToken/network-info'],
    ['', '/cadmo/v12/applications/PCAPP/catalogs'],
    ['token', catalogue],
    ['token', `${catalogue}/categories/K1`],
    ['token', `${catalogue}/categories/K2`],
    ['token', `${catalogue}/articles`],
  ]
  // A request that carries both a token and a cookie counts as one with a token. The requests for
  // the sign-on page are left out, so that one list fits both the first sign-in and a later start,
  // which needs no such page.
  const asked = async () =>
    (await requests())
      .filter(({ address }) => !address.startsWith('/sso/page'))
      .map(({ address, headers }) => [
        headers['tv_token'] ? 'token' : headers['cookie'] ? 'cookie' : '',
        address,
      ])
  // The two categories are requested in either order.
  const sorted = (list: unknown[]) => [...list.slice(0, 6), ...list.slice(6, 8).sort(), ...list.slice(8)]
  expect(sorted(await asked())).toEqual(signIn)

  await application.stop()
  // Otherwise the second comparison would find the requests of both starts.
  await operator.control.do({ type: 'clear-journal' })
  await start()
  await greets('Camille Tressange', 6)
  expect(sorted(await asked())).toEqual(signIn)
  expect(await window.$('[role=dialog]'), 'the first question is asked once').toBeNull()

  await signOut()
  await shows(WELCOME)
  // The log spans both runs, so it must show two connections, one for each start, before the
  // sign-out. [^] matches line breaks too, which a dot would not.
  const states = /(CONNECTING[^]*CONNECTED[^]*){2}DISCONNECTING[^]*DISCONNECTED/
  await eventually('the sign-out ends', async () => states.test(await log()) || undefined)
  // Read only after the log reports DISCONNECTED, since the welcome screen alone doesn't prove
  // that the service has been told.
  expect((await requests()).at(-1)).toMatchObject({ address: '/sso/logout' })
  expect(
    await window.browserContext().cookies(),
    'the service has ended the cookies of all its pages',
  ).toEqual([])
  expect(await log()).not.toMatch(/Bearer|ctv-/)
})

test('one bad answer to each question of a start costs a known user nothing', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)
  await application.stop()
  const outcome = { type: 'refuse', status: 503 } as const
  for (const address of ['/sso/identity', '/tvinit', '/accountToken?', '/network-info']) {
    await operator.control.do({ type: 'fault', fault: { address, times: 1, outcome } })
  }
  await start()
  await greets('Camille Tressange', 6)
  // A fault with times: 1 is gone once it has struck. The empty list proves that each of the four
  // questions was asked and refused; without it, a question that is no longer asked would pass
  // unnoticed.
  expect((await operator.control.state()).faults).toEqual([])
})

test('a sign-on that leads on to a false certificate ends there, without a way round', async () => {
  // A server with a self-signed certificate, which no authority of the system vouches for.
  const forger = createServer(makeCertificate()).listen(0, '127.0.0.1')
  await once(forger, 'listening')
  await press("S'identifier")
  const signOn = await application.page('/sso/page')
  await signOn.evaluate(
    (port) => (location.href = `https://localhost:${port}`),
    (forger.address() as AddressInfo).port,
  )
  await signOn.waitForSelector('#details-button')
  // Chromium's warning page usually offers this link behind its details; here the user must not
  // have it.
  expect(await signOn.$('#proceed-link')).toBeNull()
  forger.close()
})

test('a sign-out that nobody answers still forgets the user; another account has its own titles', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange')
  // The answer comes a minute late, so the application has to forget the user on its own account.
  await operator.control.do({ type: 'fault', fault: { address: '/sso/logout', delay: 60_000 } })

  // If the sign-on page still knew Camille, it would sign her in without asking.
  await changeAccount()
  await signOnAs('basile')
  // This user has one category only, so his library opens on another screen; the number of his
  // titles is not compared.
  await greets('Basile Montaubray', undefined, ONLY_CATEGORY)

  await signOut()
  await eventually('the sign-on is forgotten', async () =>
    (await window.browserContext().cookies()).length ? undefined : true,
  )
  await application.stop()
  await start()
  // The button is on the welcome screen, so reaching it after the restart shows that nobody was
  // remembered.
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)
})

test('a session that the platform has forgotten ends with a word to the user', async () => {
  // The loss comes in two forms: the tokens expire, or the platform answers 401 to questions about
  // the titles.
  const unknownToken = { address: '/my-videos/', outcome: { type: 'refuse', status: 401 } } as const
  for (const loss of [{ type: 'expire-tokens' }, { type: 'fault', fault: unknownToken }] as const) {
    await press("S'identifier")
    await signOnAs('camille')
    await greets('Camille Tressange', 6)
    // The sign-on session ends too, since with its cookie the application could fetch a new token
    // and the user would notice nothing.
    await operator.control.do({ type: 'end-sessions' })
    await operator.control.do(loss)
    await refresh()
    // The message lies over the library, and only closing it leads to the welcome screen, where
    // the next round begins.
    await shows(MY_VIDEOS, 1)
    await says('Votre session a expiré.')
    await press('Fermer')
    await shows(WELCOME)
  }
})

test('accounts with limits sign in too, and are told of them', async () => {
  // An entry without a third element expects no warning. The texts are compared letter by letter,
  // so the typographic apostrophe in "l’Union" matters.
  for (const [customer, name, warning] of [
    ['hugo', 'Hugo Lanterrade'],
    ['ines', 'Inès Valdarbon', "Vous n'êtes pas encore enregistré"],
    ['marius', 'Marius Pellegarde', "Vous n'avez pas souscrit"],
    ['theo', 'Théo Brissandier', 'uniquement depuis l’Union Européenne'],
  ] as const) {
    await press("S'identifier")
    await signOnAs(customer)
    if (warning) {
      await says(warning)
      await press('Fermer')
    }
    await says(name)
    await signOut()
    await shows(WELCOME)
  }
  // Kept out of the loop because this account ends at the downloads instead of being greeted by
  // name.
  await press("S'identifier")
  await signOnAs('agathe')
  await says('Votre offre TV est suspendue.')
  await press('Fermer')
  await shows(DOWNLOADS)
})

test('a refused sign-in is explained, and the next one begins with the credentials', async () => {
  const outcome = { type: 'refuse', status: 500 } as const
  // A single bad answer is made good without a word, so the refusal has to be repeated before the
  // user sees it. It must also be used up before the last sign-in, which has to succeed.
  await operator.control.do({ type: 'fault', fault: { address: '/tvinit/token', times: 3, outcome } })
  for (const [customer, reason] of [
    ['camille', "Une erreur s'est produite"],
    ['lucie', 'Votre compte est bloqué'],
  ] as const) {
    await press("S'identifier")
    await signOnAs(customer)
    await says(reason)
    await shows(WELCOME, 1)
    await press('Fermer')
  }
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange')
})

test('without an answer of the operator a known user is told once, and comes back when there is one', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)
  await application.stop()
  await operator.control.do({ type: 'fault', fault: { address: '/sso/identity', outcome: { type: 'drop' } } })
  await start()
  // By default no message may lie over the screen: the screen itself is the one notice.
  await shows(WITHOUT_NETWORK)
  await operator.control.do({ type: 'end-faults' })
  await press('Relancer')
  await greets('Camille Tressange', 6)

  const outcome = { type: 'refuse', status: 503 } as const
  // Here the sign-on still answers and only the platform refuses. However many requests fail in
  // the refresh, a single message may appear over the downloads.
  await operator.control.do({ type: 'fault', fault: { address: '/cadmo/', outcome } })
  await refresh()
  await says("Une erreur s'est produite")
  await shows(DOWNLOADS, 1)
})

test('who starts without a network goes to his downloads, and comes back with it', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)
  await application.stop()
  // Every address contains "/", so the operator drops all requests.
  await operator.control.do({ type: 'fault', fault: { address: '/', outcome: { type: 'drop' } } })
  vi.stubEnv('CIRAVEL_NETWORK', 'none')
  // The application takes the variable over when it starts, so it can be reset right away. Doing
  // so in finally keeps a failed start from leaving later tests without a network.
  await start().finally(() => vi.unstubAllEnvs())
  await shows(WITHOUT_NETWORK)
  await press('Mes téléchargements')
  await shows(DOWNLOADS)
  // The operator has to answer again before the window hears of the network, or the return would
  // run into dropped requests.
  await operator.control.do({ type: 'end-faults' })
  await tellNetwork(window, true)
  await refresh()
  await greets('Camille Tressange', 6)
})

test('a maintenance leads to the downloads, and its end back to the library', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await greets('Camille Tressange', 6)
  await operator.control.do({ type: 'scenario', change: { maintenance: 'PC_SERVICE' } })
  await refresh()
  await shows('Maintenance')
  await press('Accéder à mes téléchargements')
  await shows(DOWNLOADS)
  // Makes sure that the application has asked at least once while the maintenance was still on;
  // otherwise its end could come before the first question.
  await eventually('the platform is asked', async () => /still on maintenance/.test(await log()) || undefined)
  await operator.control.do({ type: 'scenario', change: { maintenance: null } })
  await press("Accéder à l'accueil")
  await greets('Camille Tressange', 6)

  // The second round leaves the maintenance screen by a route change instead of its button. The
  // way back must still work from there once the maintenance is over.
  await operator.control.do({ type: 'scenario', change: { maintenance: 'PC_SERVICE' } })
  await refresh()
  await shows('Maintenance')
  // As a link of the portal does.
  await window.evaluate(
    "document.querySelector('#app').__vue_app__.config.globalProperties.$router.push('/myvideos')",
  )
  await shows(MY_VIDEOS)
  await operator.control.do({ type: 'scenario', change: { maintenance: null } })
  await press("Accéder à l'accueil")
  await greets('Camille Tressange', 6)
  // The menu offers the refresh again.
  await refresh()
})
