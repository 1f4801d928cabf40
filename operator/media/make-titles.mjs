/**
 * Makes the sample films anew: `node operator/media/make-titles.mjs [names]`. Needs a Chromium to draw them and
 * ffmpeg (libx264, drawtext) to code them. Each track becomes one fragmented MP4 file in `samples/`, cut every four
 * seconds; the media host serves its fragments one by one.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import puppeteer from 'puppeteer-core'
import { findBrowser } from '../../scripts/find-browser.mjs'
import { compose, sampleRate } from './making/music.mjs'

const here = fileURLToPath(new URL('.', import.meta.url))
/** How much coarser than usual a film may be coded: flat colours bear it, skies do not. */
const films = { lighthouse: -4, orbits: 0, midnight: 2, shapes: 7 }
const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(films)
const rate = 24
const fragment = 4

/** The file names are the ids of the representations; their declared bandwidths stand in `titles.ts`. */
const qualities = [
  { file: 'video-360', high: 360, crf: 33 },
  { file: 'video-540', high: 540, crf: 35 },
  { file: 'video-720', high: 720, crf: 35 },
]

async function run(args, feed) {
  const coder = spawn('ffmpeg', ['-hide_banner', '-loglevel', 'error', '-y', ...args], {
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  const ended = once(coder, 'exit')
  await feed?.(coder.stdin)
  coder.stdin.end()
  const [code] = await ended
  if (code !== 0) throw new Error(`ffmpeg ended with ${code}`)
}

const fragmented = [
  '-movflags',
  '+empty_moov+default_base_moof+frag_keyframe+negative_cts_offsets',
  '-map_metadata',
  '-1',
  '-fflags',
  '+bitexact',
]

async function makePictures(page, name, seconds, folder) {
  const mark = ({ high }) =>
    `scale=-2:${high}:flags=lanczos,format=yuv420p,drawtext=font=URW Gothic:text=${high}p:` +
    `fontcolor=white@0.55:fontsize=${Math.round(high / 32)}:x=w-tw-${Math.round(high / 30)}:y=${Math.round(high / 30)}`
  const branches = qualities.map((quality, i) => `[in${i}]${mark(quality)}[out${i}]`)
  const outputs = qualities.flatMap(({ file, crf }, i) => [
    ...['-map', `[out${i}]`, '-c:v', 'libx264', '-preset', 'veryslow', '-tune', 'animation', '-crf', crf + films[name]],
    ...['-profile:v', 'high', '-refs', 4, '-aq-mode', 3, '-x264-params', 'psy=0', '-g', rate * fragment, '-keyint_min', rate * fragment, '-sc_threshold', 0],
    ...['-flags', '+cgop+bitexact', '-video_track_timescale', rate * 1000, ...fragmented, join(folder, `${file}.mp4`)],
  ])
  await run(
    [
      ...['-f', 'image2pipe', '-c:v', 'mjpeg', '-framerate', rate, '-i', '-'],
      ...['-filter_complex', `[0]split=${qualities.length}${qualities.map((_, i) => `[in${i}]`).join('')};${branches.join(';')}`],
      ...outputs,
    ].map(String),
    async (input) => {
      for (let frame = 0; frame < seconds * rate; frame++) {
        const picture = await page.evaluate((time) => window.frame(time), frame / rate)
        if (!input.write(Buffer.from(picture, 'base64'))) await once(input, 'drain')
      }
    },
  )
}

async function makeSound(name, language, seconds, folder) {
  const scratch = await mkdtemp(join(tmpdir(), 'ciravel-sound-'))
  try {
    const [samples, coded] = [join(scratch, 'samples'), join(scratch, 'sound.aac')]
    await writeFile(samples, compose(name, language, seconds))
    // By way of an ADTS file, which knows no encoder delay: the track then starts at 0 and needs no edit list.
    const frames = (seconds * sampleRate) / 1024
    await run(
      ['-f', 's16le', '-ar', sampleRate, '-ac', 2, '-i', samples, '-c:a', 'aac', '-b:a', '40k']
        .concat(['-flags', '+bitexact', '-frames:a', frames, coded])
        .map(String),
    )
    await run(
      ['-i', coded, '-c', 'copy', '-bsf:a', 'aac_adtstoasc', '-metadata:s:a:0', `language=${language}`, '-frag_duration', fragment * 1e6]
        .concat(['-movflags', '+delay_moov+default_base_moof', '-fflags', '+bitexact'])
        .concat(join(folder, `audio-${language}.mp4`))
        .map(String),
    )
  } finally {
    await rm(scratch, { recursive: true })
  }
}

const browser = await puppeteer.launch({
  executablePath: findBrowser(),
  pipe: true,
  args: ['--allow-file-access-from-files', '--no-sandbox'],
})
try {
  await Promise.all(
    names.map(async (name) => {
      // Made elsewhere and moved when whole: a running media host reads the old files until then.
      const folder = join(here, 'samples', `${name}.new`)
      await mkdir(folder, { recursive: true })
      const page = await browser.newPage()
      await page.goto(`${pathToFileURL(join(here, 'making/page.html'))}#${name}`)
      await page.waitForFunction('window.seconds')
      const seconds = await page.evaluate('window.seconds')
      await makePictures(page, name, seconds, folder)
      for (const language of ['fre', 'eng']) await makeSound(name, language, seconds, folder)
      await rm(join(here, 'samples', name), { recursive: true, force: true })
      await rename(folder, join(here, 'samples', name))
    }),
  )
} finally {
  await browser.close()
}
