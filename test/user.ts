/** A user for a test: his home folder, the operator whose customer he is, and the application that he runs. */
import type { Page } from 'puppeteer-core'
import { eventually, temporaryHome, type Application } from './application'
import { testOperator, type TestOperator } from './operator'
import { withStore } from './window-store'

export class TestUser {
  application!: Application
  /** The main one. */
  window!: Page

  constructor(
    readonly operator: TestOperator,
    private readonly folder: Awaited<ReturnType<typeof temporaryHome>>,
  ) {}

  get home(): string {
    return this.folder.path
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

  /** The end of the test. */
  async leave(): Promise<void> {
    await this.application.stop('SIGKILL')
    await this.operator.close()
    await this.folder.remove()
  }
}

/** His application is already running. */
export async function testUser(): Promise<TestUser> {
  const user = new TestUser(await testOperator(), await temporaryHome())
  await user.start()
  return user
}
