/** What the operator is told of the films that a user watches. */
import { readdir, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import { answerFirstQuestion, eventually } from './application'
import { testUser, type TestUser } from './user'
import { withStore } from './window-store'

interface Session {
  clientSessionId: string
  status: string
}

test('each playback is a session of its own: watched to its end, failed, and watched again', async () => {
  const user = await testUser()
  const { operator, window } = user
  /** The last record of each session. */
  const sessions = async () => {
    const posts = (await operator.control.journal()).filter(({ address }) => address === '/metrics')
    expect(posts.flatMap(({ remarks }) => remarks)).toEqual([])
    const records = posts.map(({ body }) => JSON.parse(body) as [number, string, Session])
    // A Map keeps the place where a key was first set and the value that was set last. Posts for
    // sessions a, a, b give two entries: a with its second record, then b. The sessions so stay in
    // the order of their first reports, on which the count in ended rests.
    return [...new Map(records.map(([, , session]) => [session.clientSessionId, session])).values()]
  }
  // Counts from 1. A session that has not reported yet, or is still IN_PROGRESS, gives undefined,
  // which means "not yet".
  const ended = (count: number) =>
    eventually(`the end of session ${count}`, async () => {
      const session = (await sessions())[count - 1]
      return session && session.status !== 'IN_PROGRESS' ? session : undefined
    })
  try {
    await answerFirstQuestion(window)
    await user.signOnAs('camille')
    await download(user)

    const watch = async () => {
      await press('.actions_button_play')
      await window.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 1)
    }
    const seek = (to: number) =>
      window.evaluate((time) => (document.querySelector('video')!.currentTime = time), to)
    /** Not with the mouse: a card's buttons move when the application begins to mend its film. */
    const press = async (button: string) =>
      (await window.waitForSelector(button))!.evaluate((found) => (found as HTMLElement).click())

    await watch()
    // Leaves three of the 32 seconds to play. The record gives the duration in seconds but
    // maxPosition in milliseconds, where a precision of -3 accepts less than 500 on either side of
    // 32,000.
    await seek(29)
    expect(await ended(1)).toMatchObject({
      status: 'OK',
      contentDuration: 32,
      maxPosition: expect.closeTo(32_000, -3) as number,
    })

    // The recursive listing gives paths relative to the folder, so basename finds the name while
    // join needs the whole path.
    const fragment = (await readdir(user.videos, { recursive: true })).find(
      (name) => basename(name) === '480000.m4s',
    )
    await rm(join(user.videos, fragment!))
    await watch()
    // The playback has already run for more than a second, so the failure comes in its midst and
    // not at its start.
    await seek(21)
    expect(await ended(2)).toMatchObject({
      status: 'KO',
      events: {
        error: expect.arrayContaining([
          expect.objectContaining({ errorCode: 'BAD_HTTP_STATUS', talvekErrorCode: 10 }),
        ]),
      },
    })
    await press('.message-overlay button')

    await watch()
    await press('.zelplayerui__back-button')
    // The empty list also shows that the error of the second session is not carried over into the
    // third.
    expect(await ended(3)).toMatchObject({ status: 'OK', events: { error: [] } })
    expect(await sessions()).toHaveLength(3)
  } finally {
    await user.leave()
  }
})

async function download(user: TestUser): Promise<void> {
  const { window } = user
  const film = await user.findFilm()
  await withStore(
    window,
    (store, id) =>
      store.dispatch('Contents/download', { video: store.getters['Contents/getVideoFromId'](id)! }),
    film,
  )
  await eventually('the film is here', () =>
    withStore(
      window,
      (store, id) => store.getters['Contents/getVideoFromId'](id)?.isFinished || undefined,
      film,
    ),
  )
}
