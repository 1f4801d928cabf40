/** A user for a test: his home folder, the operator whose customer he is, and the application that he runs. */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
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

export class TestUser {
  application!: Application
  /** The main window. */
  window!: Page

  constructor(
    readonly operator: TestOperator,
    private readonly folder: TemporaryHome,
  ) {}

  get home(): string {
    return this.folder.path
  }

  /** Where the application puts his films. */
  get videos(): string {
    return join(this.folder.videos, 'wnx')
  }

  /** Starts the application; `within` is a command that runs the one given after it. */
  async start(within?: string[]): Promise<void> {
    this.application = await this.operator.startApplication(this.home, within)
    this.window = await this.application.page('/index.html')
  }

  async signOnAs(customer: string): Promise<void> {
    await withStore(this.window, (store) => store.dispatch('Authentication/goLogin'))
    const signOn = await this.application.page('/sso/page')
    await signOn.locator(`button[value=${customer}]`).click()
  }

  /** The id of a film in his library, once that is there. */
  findFilm(): Promise<string> {
    return eventually('the library', () =>
      withStore(this.window, (store) => {
        const user = store.getters['Authentication/currentUser']
        return store.getters['Contents/getAllVideos'](user, false).find((video) => video.isMovie)?.id
      }),
    )
  }

  /** A control by the name that a screen reader says. */
  press(name: string, role = 'button'): Promise<void> {
    return this.window.locator(`::-p-aria([name="${name}"][role="${role}"])`).click()
  }

  /** Asks for a video by the platform's number of it; nobody waits for its end. */
  download(videoId: string, permanent = false): Promise<void> {
    return withStore(
      this.window,
      (store, [id, isPermanent]) =>
        void store.dispatch('Contents/download', {
          video: store.getters['Contents/getVideoFromVideoId'](String(id))!,
          permanent: Boolean(isPermanent),
        }),
      [videoId, permanent],
    )
  }

  /** Asks for videos in this quality. Films that are on this machine already stay until the new ones are whole. */
  downloadIn(quality: 'medium' | 'minimum', ...videoIds: string[]): Promise<void> {
    return withStore(
      this.window,
      (store, [chosen, ids]) =>
        void store.dispatch('Contents/downloadQuality', {
          videos: ids.map((id) => store.getters['Contents/getVideoFromVideoId'](id)!),
          quality: chosen,
          earlier: 'kept',
        }),
      [quality, videoIds] as const,
    )
  }

  /** Begins to save videos as digital copies. */
  backUp(...videoIds: string[]): Promise<void> {
    return withStore(
      this.window,
      (store, ids) =>
        void store.dispatch(
          'Contents/backupVideos',
          ids!.map((id) => store.getters['Contents/getVideoFromVideoId'](id)!),
        ),
      videoIds,
    )
  }

  /** Waits until a video's download is in this state, in words such as "FINISHED medium". */
  async sees(videoId: string, state: string): Promise<void> {
    await becomes(state, () =>
      withStore(
        this.window,
        (store, id) => {
          const { offline, downloadQuality } = store.getters['Contents/getVideoFromVideoId'](id!) ?? {}
          return `${offline?.status} ${downloadQuality}`
        },
        videoId,
      ),
    )
  }

  /** Begins to watch a downloaded film. */
  async play(title: string): Promise<void> {
    await this.press('Mes téléchargements', 'tab')
    await this.press(`Lire ${title}`)
    await this.hasPlayed(1)
  }

  /**
   * Waits until the window has taken the film's shape, with no black above and below the picture. That moves the
   * controls and messages, so that an earlier press could miss.
   */
  async windowFits(): Promise<void> {
    await this.window.waitForFunction(() => {
      const video = document.querySelector('video')
      return (
        video && video.clientHeight <= Math.ceil((video.clientWidth * video.videoHeight) / video.videoWidth)
      )
    })
  }

  /** Waits until the film has come to a later second. */
  async hasPlayed(second: number): Promise<void> {
    await this.windowFits()
    await this.window.waitForFunction(
      (time) => Number(document.querySelector('video')?.currentTime) > time,
      undefined,
      second,
    )
  }

  /** Whose files are on the disk, by the platform's numbers: one for each download. */
  async films(): Promise<string[]> {
    return (await readdir(this.videos)).map((name) => name.replace(/_.*/, '')).sort()
  }

  /** Every request to the operator ends without an answer. `isNoticed`: the window is told of the lost network, too. */
  async loseNetwork(isNoticed = true): Promise<void> {
    await this.operator.control.do({ type: 'fault', fault: { address: '/', outcome: { type: 'drop' } } })
    if (isNoticed) await tellNetwork(this.window, false)
  }

  /** Ends all other faults of the operator, too. */
  async regainNetwork(): Promise<void> {
    await this.operator.control.do({ type: 'end-faults' })
    await tellNetwork(this.window, true)
  }

  /** The end of the test. */
  async leave(): Promise<void> {
    await this.application.stop('SIGKILL')
    await this.operator.close()
    await this.folder.remove()
  }
}

/** A user whose application is already running. */
export async function testUser(): Promise<TestUser> {
  const user = new TestUser(await testOperator(), await temporaryHome())
  await user.start()
  return user
}

/** A customer who has just signed in, and sees her library. */
export async function testCustomer(): Promise<TestUser> {
  const user = await testUser()
  await answerFirstQuestion(user.window)
  await user.signOnAs('jeanne')
  await user.sees('V4', 'UNKNOWN medium')
  return user
}
