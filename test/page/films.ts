/** Downloads and plays films inside a page of the application, with its own download engine, licences and player. */
import { HarbexFrontEnd } from '@/harbex/api/HarbexFrontEnd'
import { createMediaEngines, type EngineFailureEvent } from '@/lib/media-engine'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'

const shell = window.shell!
const { downloads } = new HarbexFrontEnd(
  {
    windowId: shell.callSync('window.id'),
    send: (channel, message) => shell.send(channel, JSON.parse(JSON.stringify(message))),
    on: shell.on,
    onUnload: () => undefined,
  },
  PersistentLicensePlugin,
)

/** Resolves when the whole film and its licence are on the machine. */
export async function download(id: string, address: string, licenceAddress: string): Promise<void> {
  const manifest = await fetch(address).then((answer) => answer.text())
  const { video, audio, text } = await downloads.create(address, id, manifest)
  await downloads.createPersistent(id, { serverURL: licenceAddress, httpRequestHeaders: {} })
  const ids = (records: { id?: unknown }[]) => records.map((record) => String(record.id))
  await downloads.start(id, { video: ids(video).slice(0, 1), audio: ids(audio), text: ids(text) })
  for (let status; status !== 'FINISHED'; await new Promise((again) => setTimeout(again, 50))) {
    status = (await downloads.info(id, false))?.status
    if (status === 'ERROR') throw new Error(`The download of ${id} has failed`)
  }
}

/** What the viewer gets within two seconds of the film, or the failure in its place. */
export async function watch(id: string): Promise<{ frames: number; sound: number } | EngineFailureEvent> {
  const { offlineLink, persistent } = await downloads.getOfflineLink(id)
  const video = document.body.appendChild(document.createElement('video'))
  video.id = 'film'
  const engine = createMediaEngines().create(video.id, document.body)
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
  const failed = new Promise<EngineFailureEvent>((resolve) => engine.on('error', resolve))
  const watched = engine.load({ url: offlineLink, startTime: 20 }).then(async () => {
    await engine.play()
    while (engine.currentTime < 22) await new Promise((again) => setTimeout(again, 50))
    const { webkitAudioDecodedByteCount: sound } = video as unknown as { webkitAudioDecodedByteCount: number }
    return { frames: video.getVideoPlaybackQuality().totalVideoFrames, sound }
  })
  const outcome = await Promise.race([watched, failed])
  await engine.destroy()
  video.remove()
  return outcome
}
