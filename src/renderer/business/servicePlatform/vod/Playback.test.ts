/*
 * Checks what Playback makes of a playback answer, with fetch stubbed so that the requests run
 * through the program's own code. Each test gives one answer and one delivery mode, then compares
 * the returned info and, for a missing session, the record sent to the logger.
 */
import { expect, test, vi } from 'vitest'
import { DELIVERY_MODE } from '@/constants'
import { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { VykLoggerService } from '../logger/VykLoggerService'
import { TvInit } from '../tvinit/TvInit'
import { Playback } from './Playback'

test('a missing play session is reported without the signature of the manifest’s address', async () => {
  vi.stubGlobal('window', {})
  const address = 'https://media.example/file-1/manifest.mpd'
  // The session must be null, not absent: only null is kept as null and reported, and only for a
  // delivery mode other than DOWNLOAD.
  const answer = { streamUrl: `${address}?signature=s3cret`, sessionId: null }
  vi.stubGlobal('fetch', async () => Response.json(answer))
  const report = vi.spyOn(VykLoggerService.getInstance(), 'log')

  const user = new User('Ana', '', 'H1', 'PC')
  const playback = new Playback({}, new TvInit({}))
  const info = await playback.getContentDownloadInfo(new Video('V'), user, DELIVERY_MODE.PERMANENT_DOWNLOAD)
  expect(info.url).toBe(answer.streamUrl)
  expect(report).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ data: JSON.stringify({ url: address, playSessionId: null }) }),
    expect.anything(),
  )
})

test('a play session and a media file that come as numbers are stored with the download', async () => {
  // An object is no text, so the address becomes undefined, while 12 and 7 become '12' and '7'.
  vi.stubGlobal('fetch', async () => Response.json({ streamUrl: {}, mediaId: 12, sessionId: 7 }))
  const playback = new Playback({}, new TvInit({}))
  const user = new User('Ana', '', 'H1', 'PC')
  const info = await playback.getContentDownloadInfo(new Video('V'), user, DELIVERY_MODE.DOWNLOAD)
  expect(info).toEqual({ url: undefined, mediaId: '12', playSessionId: '7' })
})
