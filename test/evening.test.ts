/** The evening of a new user, who does only what he sees and presses. */
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerFirstQuestion, eventually, temporaryHome, type Application } from './application'
import { testOperator, type TestOperator } from './operator'

let operator: TestOperator
let home: Awaited<ReturnType<typeof temporaryHome>>
let application: Application
let window: Page

beforeAll(async () => {
  operator = await testOperator()
  home = await temporaryHome()
  await mkdir(join(home.path, 'Videos'))
})
afterAll(async () => {
  await application.stop('SIGKILL')
  await operator.close()
  await home.remove()
})

/** With a real press of the mouse, by the name that a screen reader says or by a text in sight. */
const press = (name: string, role = '') =>
  window.locator(`::-p-aria([name="${name}"]${role && `[role="${role}"]`})`).click()
const pressText = (text: string) => window.locator(`::-p-text(${text})`).click()

/** Waits until the player shows more seconds as watched than these, and says how many. */
const watches = (than: number) =>
  eventually(`more than ${than} seconds are watched`, async () => {
    await window.mouse.move(300, 300)
    await window.mouse.move(310, 300)
    const text = await window.$eval('#app', (app) => (app as HTMLElement).innerText)
    const [, minutes = 0, seconds = 0] = /(\d+):(\d\d)/.exec(text) ?? []
    const time = Number(minutes) * 60 + Number(seconds)
    return time > than ? time : undefined
  })

test('a film is found, downloaded, watched without a network, gone on with, and removed', async () => {
  application = await operator.startApplication(home.path)
  window = await application.page('/index.html')
  await answerFirstQuestion(window)
  await press("S'identifier")
  const signOn = await application.page('/sso/page')
  await signOn.locator('button[value=jeanne]').click()

  await press('Rechercher dans Ciravel')
  await window.keyboard.type('phare')
  await window.keyboard.press('Enter')
  await press('Télécharger Le Phare d’Ombrelune')
  await pressText('Intermédiaire')
  await press('Télécharger', 'button')

  await pressText('1 téléchargement')
  await press('Mes vidéos')
  await press('Ouvrir la série Station Boréale')
  await pressText('1 téléchargement')
  await window.waitForSelector('[role=progressbar][aria-valuenow="100"]')

  await application.stop()
  await operator.close()
  application = await operator.startApplication(home.path)
  window = await application.page('/index.html')
  await press('Mes téléchargements')
  await press('Lire Le Phare d’Ombrelune')
  await watches(0)
  await press('avancer de 10 secondes')
  await press('Langues')
  await pressText('Anglais')
  const left = await watches(10)
  await pressText('Retour')

  await press('Lire Le Phare d’Ombrelune')
  expect(await watches(0)).toBeGreaterThanOrEqual(left - 1)
  await press('Langues')
  await window.waitForSelector('::-p-xpath(//*[@role="radio"][@aria-checked="true"][.="Anglais"])')
  await pressText('Retour')

  await press("Plus d'actions")
  await pressText('Supprimer')
  await press('OK', 'button')
  await window.locator('::-p-text(pas encore téléchargé de vidéos)').wait()
  expect(await readdir(join(home.path, 'Videos/wnx'))).toEqual([])
})
