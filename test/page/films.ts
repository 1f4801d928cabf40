/** Downloads and plays films inside a page of the application, with its own download engine, licences and player. */
import { DELIVERY_MODE, QUALITY } from '@/constants'
import { HarbexFrontEnd } from '@/harbex/api/HarbexFrontEnd'
import { createMediaEngines, type EngineFailureEvent } from '@/lib/media-engine'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { TvInit } from '@/renderer/business/servicePlatform/tvinit/TvInit'
import { Playback } from '@/renderer/business/servicePlatform/vod/Playback'
import type { User } from '@/renderer/model/authentication/User'
import type { Video } from '@/renderer/model/contents/Video'

const shell = window.shell!
const { downloads } = new HarbexFrontEnd(
  {
    windowId: shell.callSync('window.id'),
    // The round trip through JSON leaves a plain copy without functions and undefined fields,
    // which can cross to the other process.
    send: (channel, message) => shell.send(channel, JSON.parse(JSON.stringify(message))),
    on: shell.on,
    onUnload: () => undefined,
  },
  PersistentLicensePlugin,
)

const { TVINIT, PLAYBACK, DRM } = RemoteService.config!
PersistentLicensePlugin.serverCertificateUrl = DRM?.SERVER_CERTIFICATE_URL
/**
 * One token for the whole page: `playback` holds this same object, so the token that `download`
 * fetches first is there when the film is asked for.
 */
const token = new TvInit(TVINIT!)
const playback = new Playback(PLAYBACK!, token)

/** Resolves when the whole film and its licence are on the machine. */
export async function download(videoId: string, householdId: string): Promise<void> {
  await token.get()
  const video = { videoId, availableQuality: QUALITY.SD } as Video
  const info = await playback.getContentDownloadInfo(video, { householdId } as User, DELIVERY_MODE.DOWNLOAD)
  const manifest = await fetch(info.url!).then((answer) => answer.text())
  const representations = await downloads.create(info.url!, videoId, manifest)
  const { serverURL, httpRequestHeaders = {} } = info.protectionData!
  // The licence is fetched between `create` and `start`: the download must be known by its id, and
  // a failure here stops the function before any track is started.
  await downloads.createPersistent(videoId, { serverURL, httpRequestHeaders })

  const ids = (records: { id?: unknown }[]) => records.map(({ id }) => String(id))
  const { video: pictures, audio, text } = representations
  await downloads.start(videoId, { video: ids(pictures).slice(0, 1), audio: ids(audio), text: ids(text) })
  // The status is undefined at first, so it is read at least once, then every 50 ms. A missing
  // record just means another round, whereas `ERROR` must throw, as the loop would otherwise wait
  // for ever.
  for (let status; status !== 'FINISHED'; await new Promise((again) => setTimeout(again, 50))) {
    status = (await downloads.info(videoId, false))?.status
    if (status === 'ERROR') throw new Error(`The download of ${videoId} has failed`)
  }
}

/** What the viewer gets within two seconds of the film, or the failure in its place. */
export async function watch(id: string): Promise<{ frames: number; sound: number } | EngineFailureEvent> {
  const { offlineLink, persistent } = await downloads.getOfflineLink(id)
  const video = document.body.appendChild(document.createElement('video'))
  video.id = 'film'
  const engine = createMediaEngines().create(video.id, document.body)
  // The session id of the stored licence lets the player load that licence again. A film without
  // one gets an empty list.
  engine.configure({
    drm: {
      servers: { 'com.widevine.alpha': '' },
      advanced: {
        'com.widevine.alpha': {
          persistentStateRequired: true,
          sessionIds: persistent ? [persistent.sessionId] : [],
        },
      },
    },
  })
  // Listens before `load`, so that a failure during loading is not missed.
  const failed = new Promise<EngineFailureEvent>((resolve) => engine.on('error', resolve))
  const watched = engine.load({ url: offlineLink, startTime: 20 }).then(async () => {
    await engine.play()
    while (engine.currentTime < 22) await new Promise((again) => setTimeout(again, 50))
    // A counter that Chromium adds to the video element and the standard types do not know, hence
    // the cast. Zero means that no sound was decoded.
    const { webkitAudioDecodedByteCount: sound } = video as unknown as { webkitAudioDecodedByteCount: number }
    return { frames: video.getVideoPlaybackQuality().totalVideoFrames, sound }
  })
  // A failure event is returned as a value for the caller to examine. A rejected `load` or `play`
  // still throws.
  const outcome = await Promise.race([watched, failed])
  await engine.destroy()
  video.remove()
  return outcome
}
