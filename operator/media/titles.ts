import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findBox } from './boxes'
import { encryptFragment } from './encrypt/fragment'
import { protectInitSegment } from './encrypt/init-segment'
import type { Film } from './films'
import { films } from './films'
import { keyIdOf, keyOf } from './keys'
import { answerMadeUp } from './made-up-title'
import type { AdaptationSet } from './manifest'
import { fragmentPath, initPath, writeManifest } from './manifest'
import { subtitleTrack } from './subtitles'
import type { Track } from './track-file'
import { cutTrack } from './track-file'

/** A short film of our own that the media host can serve. */
export interface SampleTitle {
  /** What the server passes to `answerMedia`; any address may be mapped to it. */
  name: string
  /** Seconds. */
  duration: number
  /** Key of its fragments, 32 hex digits; null for the clear title, which needs no licence. */
  keyId: string | null
}

export interface MediaAnswer {
  contentType: string
  /** The whole answer: its length is the `Content-Length`. Shared between requests, never to be changed. */
  body: Uint8Array
}

const seconds = 32

export const sampleTitles: readonly SampleTitle[] = films.map(({ name, isProtected }) => ({
  name,
  duration: seconds,
  keyId: isProtected ? keyIdOf(name) : null,
}))

/**
 * The file `path` ("manifest.mpd" or a fragment's path below it) of a title: a sample title's name or one made by
 * `madeUpTitle`. Null when there is no such file.
 */
export async function answerMedia(title: string, path: string): Promise<MediaAnswer | null> {
  const film = films.find(({ name }) => name === title)
  if (!film) return answerMadeUp(title, path)
  return (await filesOf(film)).get(path) ?? null
}

/** Declared bandwidths, as a film of full length would have them: ours need far less. */
const videos = [
  { id: 'video-360', bandwidth: 1_500_000, width: 640, height: 360 },
  { id: 'video-540', bandwidth: 2_500_000, width: 960, height: 540 },
  { id: 'video-720', bandwidth: 5_100_000, width: 1280, height: 720 },
]
const languages = ['fre', 'eng']

type Files = Map<string, MediaAnswer>
const prepared = new Map<string, Promise<Files>>()

/** Every file of a film by its path, made at the first request and kept: they are small. */
function filesOf(film: Film): Promise<Files> {
  const files = prepared.get(film.name) ?? prepareFiles(film)
  prepared.set(film.name, files)
  // A failure, such as a file that is just being made anew, must not last.
  files.catch(() => prepared.delete(film.name))
  return files
}

async function prepareFiles({ name, isProtected, lines }: Film): Promise<Files> {
  const files: Files = new Map()
  const keyId = isProtected ? keyIdOf(name) : null
  const read = async (id: string) => cutTrack(await readFile(join(samplesFolder(), name, `${id}.mp4`)))

  const publish = (id: string, kind: 'video' | 'audio' | 'text', track: Track, number: number) => {
    const isEncrypted = keyId !== null && kind !== 'text'
    const contentType = kind === 'text' ? 'application/mp4' : `${kind}/mp4`
    const init = isEncrypted ? protectInitSegment(track.init, keyId) : track.init
    files.set(initPath(id), { contentType, body: init })
    for (const { time, bytes } of track.fragments) {
      const body = isEncrypted ? encryptFragment(bytes, { key: keyOf(keyId), track: number, kind }) : bytes
      files.set(fragmentPath(id, time), { contentType, body })
    }
  }
  const timeline = ({ timescale, fragments }: Track) => ({
    timescale,
    durations: fragments.map(({ duration }) => duration),
  })

  const pictures = await Promise.all(videos.map(({ id }) => read(id)))
  pictures.forEach((track, i) => publish(videos[i]!.id, 'video', track, i))
  const sets: AdaptationSet[] = [
    {
      contentType: 'video',
      ...timeline(pictures[0]!),
      representations: videos.map((video, i) => ({ ...video, codecs: videoCodec(pictures[i]!.init) })),
    },
  ]
  for (const [i, language] of languages.entries()) {
    const id = `audio-${language}`
    const sound = await read(id)
    publish(id, 'audio', sound, videos.length + i)
    const representations = [{ id, bandwidth: 64_000, codecs: 'mp4a.40.2' }]
    sets.push({ contentType: 'audio', language, ...timeline(sound), representations })
  }
  const text = subtitleTrack(lines, 'fre', seconds, 8)
  publish('text-fre', 'text', text, 0)
  const representations = [{ id: 'text-fre', bandwidth: 2_000, codecs: 'stpp' }]
  sets.push({ contentType: 'text', language: 'fre', ...timeline(text), representations })

  const manifest = writeManifest({ seconds, sets, keyId })
  files.set('manifest.mpd', { contentType: 'application/dash+xml', body: Buffer.from(manifest) })
  return files
}

/** Profile and level stand in the decoder's configuration, behind the 78 bytes of the sample entry's own fields. */
function videoCodec(init: Buffer): string {
  const entry = findBox(findBox(init, ['moov', 'trak', 'mdia', 'minf', 'stbl', 'stsd']).subarray(8), ['avc1'])
  return `avc1.${findBox(entry.subarray(78), ['avcC']).toString('hex', 1, 4)}`
}

/** Beside this file, or found from the built program upwards. */
function samplesFolder(): string {
  for (let folder = dirname(fileURLToPath(import.meta.url)); ; folder = dirname(folder)) {
    const samples = join(folder, 'operator/media/samples')
    if (existsSync(samples)) return samples
    if (folder === dirname(folder)) throw new Error('The sample films are missing')
  }
}
