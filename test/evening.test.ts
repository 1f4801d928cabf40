/** The evening of a new user, who does only what he sees and presses. */
import { readdir } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerFirstQuestion, eventually } from './application'
import { testUser, type TestUser } from './user'

let user: TestUser
beforeAll(async () => {
  user = await testUser()
})
afterAll(() => user.leave())

/** With a real press of the mouse, by the name that a screen reader says or by a text in sight. */
const press = (name: string, role = '') =>
  user.window.locator(`::-p-aria([name="${name}"]${role && `[role="${role}"]`})`).click()
const pressText = (text: string) => user.window.locator(`::-p-text(${text})`).click()

/** Keeps the mouse moving, so that the player's controls stay in sight, however slow a busy machine is. */
const keepMoving = () =>
  user.window.evaluate(() => {
    const move = () => document.querySelector('.zelplayerui')?.dispatchEvent(new MouseEvent('mousemove'))
    setInterval(move, 500)
  })

/** Waits until the player shows more seconds as watched than these, and says how many. */
const watches = (than: number) =>
  eventually(`more than ${than} seconds are watched`, async () => {
    const text = await user.window.$eval('#app', (app) => (app as HTMLElement).innerText)
    const [, minutes = 0, seconds = 0] = /(\d+):(\d\d)/.exec(text) ?? []
    const time = Number(minutes) * 60 + Number(seconds)
    return time > than ? time : undefined
  })

test('a film is found, downloaded, watched without a network, gone on with, and removed', async () => {
  await answerFirstQuestion(user.window)
  await press("S'identifier")
  const signOn = await user.application.page('/sso/page')
  await signOn.locator('button[value=jeanne]').click()

  await press('Rechercher dans Ciravel')
  await user.window.keyboard.type('phare')
  await user.window.keyboard.press('Enter')
  await press('Télécharger Le Phare d’Ombrelune')
  await pressText('Intermédiaire')
  await press('Télécharger', 'button')

  await pressText('1 téléchargement')
  await press('Mes vidéos')
  await press('Ouvrir la série Station Boréale')
  await pressText('1 téléchargement')
  await user.window.waitForSelector('[role=progressbar][aria-valuenow="100"]')

  await user.application.stop()
  await user.operator.close()
  await user.start()
  await press('Mes téléchargements')
  await keepMoving()
  await press('Lire Le Phare d’Ombrelune')
  await user.windowFits()
  await watches(0)
  // With few seconds ahead, a film that was interrupted some times would stand still for good.
  await user.window.waitForFunction(() => document.querySelector('video')!.buffered.end(0) > 16)
  await press('avancer de 10 secondes')
  await press('Langues')
  await pressText('Anglais')
  const left = await watches(10)
  await pressText('Retour')

  await press('Lire Le Phare d’Ombrelune')
  await user.windowFits()
  expect(await watches(0)).toBeGreaterThanOrEqual(left - 1)
  await press('Langues')
  await user.window.waitForSelector('::-p-xpath(//*[@role="radio"][@aria-checked="true"][.="Anglais"])')
  await pressText('Retour')

  await press("Plus d'actions")
  await pressText('Supprimer')
  await press('OK', 'button')
  await user.window.locator('::-p-text(pas encore téléchargé de vidéos)').wait()
  expect(await readdir(user.videos)).toEqual([])
})
