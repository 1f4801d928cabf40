/** The road of a session through the running application: its windows, its services, its log. */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { answerFirstQuestion, eventually, temporaryHome, type Application } from './application'
import { testOperator, type TestOperator } from './operator'

let operator: TestOperator
let home: Awaited<ReturnType<typeof temporaryHome>>
let application: Application
let window: Page

beforeAll(async () => {
  operator = await testOperator()
})
afterAll(() => operator.close())
beforeEach(async () => {
  await operator.control.do({ type: 'reset' })
  home = await temporaryHome()
  await start()
  await answerFirstQuestion(window)
})
afterEach(async () => {
  await application.stop()
  await home.remove()
})

async function start(): Promise<void> {
  application = await operator.startApplication(home.path)
  window = await application.page('/index.html')
}

const text = () => window.$eval('#app', (app) => (app as HTMLElement).innerText)

const sees = (...words: string[]) =>
  eventually(`the window says ${words.join(', ')}`, async () => {
    const shown = await text()
    return words.every((word) => shown.includes(word)) || undefined
  }).catch(async (error: Error) => {
    throw new Error(`${error.message}, but ${await text()}`, { cause: error })
  })

/** Presses the button with this label. */
async function press(label: string): Promise<void> {
  const button = await eventually(`the button ${label}`, async () => {
    for (const each of await window.$$('button:not(:disabled)')) {
      if ((await each.evaluate((element) => element.innerText)).includes(label)) return each
    }
    return undefined
  })
  await button.click()
}

/** Reads the library anew, by the menu's key. */
async function refresh(): Promise<void> {
  await window.keyboard.down('Control')
  await window.keyboard.press('r')
  await window.keyboard.up('Control')
}

/** Chooses a customer in the sign-on window, which then closes by itself. */
async function signOnAs(customer: string): Promise<void> {
  const signOn = await application.page('/sso/page')
  await (await signOn.waitForSelector(`button[value=${customer}]`))!.click()
  await eventually('the sign-on window closes', async () =>
    (await application.pages()).every((page) => !page.url().includes('/sso/')) ? true : undefined,
  )
}

/** What was asked of the operator, but for the pictures. */
const requests = async () =>
  (await operator.control.journal()).filter(({ address }) => !/^\/(images|updates|gid)/.test(address))

const log = () => readFile(join(home.path, '.config/Ciravel/log.txt'), 'utf8')

test('a user signs in, finds his titles, is known at the next start, and signs out', async () => {
  await sees('Bienvenue')
  await press("S'identifier")
  await signOnAs('camille')
  await sees('Camille Tressange', '6 vidéos')

  const catalogue = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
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
  const asked = async () =>
    (await requests())
      .filter(({ address }) => !address.startsWith('/sso/page'))
      .map(({ address, headers }) => [
        headers['tv_token'] ? 'token' : headers['cookie'] ? 'cookie' : '',
        address,
      ])
  // Either category comes first.
  const sorted = (list: unknown[]) => [...list.slice(0, 6), ...list.slice(6, 8).sort(), ...list.slice(8)]
  expect(sorted(await asked())).toEqual(signIn)

  await application.stop()
  await operator.control.do({ type: 'clear-journal' })
  await start()
  await sees('Camille Tressange', '6 vidéos')
  expect(sorted(await asked())).toEqual(signIn)

  await press('Se déconnecter')
  const states = /(CONNECTING[^]*CONNECTED[^]*){2}DISCONNECTING[^]*DISCONNECTED/
  await eventually('the sign-out ends', async () => states.test(await log()) || undefined)
  expect((await requests()).at(-1)).toMatchObject({ address: '/sso/logout' })
  expect(await log()).not.toMatch(/Bearer|ctv-/)
})

test('a sign-out that nobody answers still forgets the user; another account has its own titles', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await sees('Camille Tressange')
  await operator.control.do({ type: 'fault', fault: { address: '/sso/logout', delay: 60_000 } })

  // The sign-on page would let a known customer through.
  await press('Changer de compte')
  await signOnAs('basile')
  await sees('Basile Montaubray')

  await press('Se déconnecter')
  await eventually('the sign-on is forgotten', async () =>
    (await window.browserContext().cookies()).length ? undefined : true,
  )
  await application.stop()
  await start()
  await press("S'identifier")
  await signOnAs('camille')
  await sees('Camille Tressange', '6 vidéos')
})

test('a session that the platform has forgotten ends with a word to the user', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await sees('6 vidéos')
  await operator.control.do({ type: 'end-sessions' })
  const outcome = { type: 'refuse', status: 401 } as const
  await operator.control.do({ type: 'fault', fault: { address: '/my-videos/', outcome } })
  await refresh()
  await sees('Votre session a expiré.')
  await press('Fermer')
  await sees('Bienvenue')
})

test('accounts with limits sign in too, and are told of them', async () => {
  for (const [customer, name, warning] of [
    ['hugo', 'Hugo Lanterrade'],
    ['ines', 'Inès Valdarbon', "Vous n'êtes pas encore enregistré"],
    ['marius', 'Marius Pellegarde', "Vous n'avez pas soucrit"],
    ['theo', 'Théo Brissandier', 'uniquement depuis l’Union Européenne'],
  ] as const) {
    await press("S'identifier")
    await signOnAs(customer)
    if (warning) {
      await sees(warning)
      await press('Fermer')
    }
    await sees(name)
    await press('Se déconnecter')
  }
  await press("S'identifier")
  await signOnAs('agathe')
  await sees('Votre offre TV est suspendue.')
  await press('Fermer')
  await sees('Mode hors connexion')
})

test('a refused sign-in is explained, and the next one begins with the credentials', async () => {
  const outcome = { type: 'refuse', status: 500 } as const
  await operator.control.do({ type: 'fault', fault: { address: '/tvinit/token', times: 1, outcome } })
  for (const [customer, reason] of [
    ['camille', "Une erreur s'est produite"],
    ['lucie', 'Votre compte est bloqué'],
  ] as const) {
    await press("S'identifier")
    await signOnAs(customer)
    await sees(reason)
    await press('Fermer')
  }
  await press("S'identifier")
  await signOnAs('camille')
  await sees('Camille Tressange')
})

test('without an answer of the operator a known user is told once, and comes back when there is one', async () => {
  await press("S'identifier")
  await signOnAs('camille')
  await sees('6 vidéos')
  await application.stop()
  await operator.control.do({ type: 'fault', fault: { address: '/sso/identity', outcome: { type: 'drop' } } })
  await start()
  await sees('Mode hors connexion')
  await operator.control.do({ type: 'end-faults' })
  await press('Relancer')
  await sees('Camille Tressange', '6 vidéos')

  const outcome = { type: 'refuse', status: 503 } as const
  await operator.control.do({ type: 'fault', fault: { address: '/cadmo/', outcome } })
  await refresh()
  await sees("Une erreur s'est produite", 'Mode hors connexion')
  expect(await window.$$('.message-overlay')).toHaveLength(1)
})
