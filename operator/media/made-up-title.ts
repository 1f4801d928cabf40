/**
 * Titles of any length for measurements and tests, computed and not stored. They download like others, but their
 * fragments hold noise: nothing of them can be seen.
 */
import { createCipheriv } from 'node:crypto'
import { fragmentPath, initPath, writeManifest } from './manifest'

interface Size {
  /** Fragments of each video quality. The sound is one short fragment more. */
  fragments: number
  /** Length of every video fragment. */
  bytes: number
  /** Duration of every video fragment. */
  seconds: number
}

/**
 * Name of a clear title of any length. `answerMedia` serves it like a sample title:
 * `madeUpTitle({ fragments: 10_000, bytes: 1_000_000 })`.
 */
export function madeUpTitle({ fragments, bytes, seconds = 2 }: Omit<Size, 'seconds'> & { seconds?: number }): string {
  return `made-up-${fragments}x${bytes}x${seconds}`
}

export const mostMadeUp = { fragments: 100_000, bytes: 64_000_000, seconds: 3_600 }

function readName(title: string): Size | null {
  const numbers = /^made-up-(\d+)x(\d+)x(\d+)$/.exec(title)?.slice(1).map(Number)
  if (!numbers) return null
  const [fragments = 0, bytes = 0, seconds = 0] = numbers
  const isSound = [fragments / mostMadeUp.fragments, bytes / mostMadeUp.bytes, seconds / mostMadeUp.seconds].every(
    (part) => part > 0 && part <= 1,
  )
  return isSound ? { fragments, bytes, seconds } : null
}

const videos = [
  { id: 'video-low', bandwidth: 1_500_000, codecs: 'avc1.64001e', width: 640, height: 360 },
  { id: 'video-medium', bandwidth: 2_500_000, codecs: 'avc1.64001f', width: 960, height: 540 },
  { id: 'video-high', bandwidth: 5_100_000, codecs: 'avc1.64001f', width: 1280, height: 720 },
]
const sound = { id: 'audio-fre', bandwidth: 64_000, codecs: 'mp4a.40.2' }
const soundBytes = 50_000
const initBytes = 800

/** Fragments are windows into one stretch of noise, moved a little from one to the next so that none equals another. */
const step = 16
let noise = Buffer.alloc(0)

function noiseAt(number: number, length: number): Buffer {
  const needed = length + step * mostMadeUp.fragments
  if (noise.length < needed) {
    // Zeros in counter mode: quick, and the same in every run.
    noise = createCipheriv('aes-128-ctr', Buffer.alloc(16, 7), Buffer.alloc(16)).update(Buffer.alloc(needed))
  }
  return noise.subarray(number * step, number * step + length)
}

export function answerMadeUp(title: string, path: string): { contentType: string; body: Uint8Array } | null {
  const size = readName(title)
  if (!size) return null
  if (path === 'manifest.mpd') {
    return { contentType: 'application/dash+xml', body: Buffer.from(describe(size)) }
  }
  const isVideo = videos.some(({ id }) => path.startsWith(`${id}/`))
  const id = path.slice(0, path.indexOf('/'))
  if (!isVideo && id !== sound.id) return null
  const contentType = isVideo ? 'video/mp4' : 'audio/mp4'
  if (path === initPath(id)) return { contentType, body: noiseAt(0, initBytes) }

  const time = Number(/\/(\d+)\.m4s$/.exec(path)?.[1])
  const number = time / size.seconds
  if (path !== fragmentPath(id, time) || !Number.isInteger(number)) return null
  if (number >= (isVideo ? size.fragments : 1)) return null
  return { contentType, body: noiseAt(number, isVideo ? size.bytes : soundBytes) }
}

function describe({ fragments, seconds }: Size): string {
  const total = fragments * seconds
  const durations = Array.from({ length: fragments }, () => seconds)
  return writeManifest({
    seconds: total,
    keyId: null,
    sets: [
      { contentType: 'video', timescale: 1, durations, representations: videos },
      { contentType: 'audio', language: 'fre', timescale: 1, durations: [total], representations: [sound] },
    ],
  })
}
