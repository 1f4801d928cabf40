/*
 * Tests 3D audio in a real browser, from the filters up to the button that the user presses. Most
 * tests render into an `OfflineAudioContext`, which gives exact samples without a loudspeaker:
 * `hear` does so for a bare `BinauralGraph`, `playLevel` for a whole `BinauralPlayer` with a
 * constant level in place of a film. Others give the self-test made-up recordings, or look at the
 * limiter's record. The last one plays a film and switches the sound through the user interface.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { UserEvents } from '..'
import { playFilm, soon } from '../testing/player'
import { BinauralGraph } from './BinauralGraph'
import { BinauralPlayer } from './BinauralPlayer'
import { headFilters } from './head-filters'
import { LimiterNode } from './LimiterNode'
import { checkOutputValues } from './self-test'

const SECOND = 48_000

/** Renders a sound for both ears, while `act` changes the graph at the given moments (in samples). */
async function hear(channels: Float32Array[], act: Record<number, (graph: BinauralGraph) => void>) {
  const { length } = channels[0]!
  const context = new OfflineAudioContext(2, length, SECOND)
  const graph = new BinauralGraph(context)
  const buffer = context.createBuffer(channels.length, length, SECOND)
  channels.forEach((samples, channel) => buffer.copyToChannel(samples as Float32Array<ArrayBuffer>, channel))
  const source = new AudioBufferSourceNode(context, { buffer })
  source.connect(graph.input)
  source.start()
  for (const [moment, change] of Object.entries(act)) {
    // Rendering stops only between blocks of 128 samples, so the moments used here are multiples
    // of 128. Each promise resolves once rendering has come that far; awaiting it here, before
    // `startRendering`, would never end.
    void context.suspend(Number(moment) / SECOND).then(() => {
      change(graph)
      return context.resume()
    })
  }
  const heard = await context.startRendering()
  return [heard.getChannelData(0), heard.getChannelData(1)] as const
}

const click = (at: number, length = 4096) => Float32Array.from({ length }, (_, place) => Number(place === at))
const silence = new Float32Array(4096)

test.each([
  [48_000, 128, [0.302005, 0.83405, 0.35887, -0.402485], 11, 0.317096],
  [96_000, 128, [0.302005, 0.83405, 0.35887, -0.402485], 11, 0.317096],
  [44_100, 118, [0.30151, 0.848476, 0.168766], 10, 0.302975],
  [32_000, 86, [0.374405, 0.664061, -0.266115], 7, 0.257171],
])('at %i Hz the head has filters that fit the rate', (rate, taps, beginning, peak, height) => {
  const { near, far } = headFilters(rate)
  expect([near.length, far.length]).toEqual([taps, taps])
  beginning.forEach((tap, place) => expect(near[place]).toBeCloseTo(tap, 5))
  expect(near.indexOf(Math.max(...near))).toBe(1)
  // At 48 000 Hz the far ear gets its peak 10 samples after the near one, which is about 0.2 ms.
  expect(far.indexOf(Math.max(...far))).toBe(peak)
  expect(far[peak]).toBeCloseTo(height, 5)
  // The lowest tones are as loud as before, and the end is silent.
  expect([...near, ...far].reduce((sum, tap) => sum + tap, 0)).toBeCloseTo(1, 4)
  expect(
    Math.max(...near.subarray(taps / 2).map(Math.abs), ...far.subarray(taps / 2).map(Math.abs)),
  ).toBeLessThan(1e-5)
})

test('each channel reaches the near ear and, later and duller, the far one; switched off, only its own', async () => {
  const { near, far } = headFilters(SECOND)
  // The fade that begins at 0 takes 960 samples, so the click at 2000 meets gains that have
  // settled.
  const on = { 0: (graph: BinauralGraph) => graph.set3dOn(true) }
  const [left, right] = await hear([click(2000), silence], on)
  near.forEach((tap, place) => expect(left[2000 + place]).toBeCloseTo(tap, 6))
  far.forEach((tap, place) => expect(right[2000 + place]).toBeCloseTo(tap, 6))

  // This call is needed although 3D audio was never on, because a new graph has both paths at a
  // gain of 0.
  const off = { 0: (graph: BinauralGraph) => graph.set3dOn(false) }
  expect(await hear([silence, click(2000)], off)).toEqual([silence, click(2000)])
})

test('the voices of a film with six channels, which come from the middle, are heard by both ears', async () => {
  const centre = [silence, silence, click(2000), silence, silence, silence]
  const ears = await hear(centre, { 0: (graph) => graph.set3dOn(false) })
  // Mixing six channels down to two gives each side the centre channel times the root of one half,
  // about 0.707.
  expect(ears.map((ear) => ear[2000])).toEqual([
    expect.closeTo(Math.SQRT1_2, 5),
    expect.closeTo(Math.SQRT1_2, 5),
  ])
})

test('switching makes no click, not even in the middle of another switch', async () => {
  const tone = Float32Array.from({ length: SECOND }, (_, place) =>
    Math.sin((place * 2 * Math.PI * 220) / SECOND),
  )
  // The last two switches are 384 samples apart while a fade takes 960, so the last one begins
  // when the fade before it is 40 % done.
  const [left] = await hear([tone, tone], {
    0: (graph) => graph.set3dOn(false),
    10_112: (graph) => graph.set3dOn(true),
    20_096: (graph) => graph.set3dOn(false),
    20_480: (graph) => graph.set3dOn(true),
  })
  /** The sharpest bend of the wave: that of a click is a hundred times sharper than any in this tone. */
  const bend = (from: number, to: number) =>
    Math.max(
      ...left
        .subarray(from, to)
        .map((sample, place) => Math.abs(left[from + place - 1]! + left[from + place + 1]! - 2 * sample)),
    )
  // The first fade is over by sample 5000. From there a sine of 220 Hz bends by at most about (2π
  // · 220 / 48 000)², or 0.0008.
  const steady = bend(5000, 10_000)
  expect(bend(10_000, 47_000)).toBeLessThan(steady * 3)
})

test('the self-test passes here, and notices ears that are swapped or a filter that is cut', async () => {
  const player = new BinauralPlayer()
  await player.playTests()
  expect(player.isBinauralAvailable()).toBe(true)
  const { near, far } = headFilters(SECOND)
  // Lays out two answers 1024 samples apart: that to a click on the left channel, then, with the
  // ears exchanged, that to one on the right.
  const ears = (first: Float32Array, second: Float32Array) => {
    const heard: [Float32Array, Float32Array] = [new Float32Array(4096), new Float32Array(4096)]
    heard[0].set(first, 500)
    heard[0].set(second, 500 + 1024)
    heard[1].set(second, 500)
    heard[1].set(first, 500 + 1024)
    return heard
  }
  const changed = (tap: number, by: number) =>
    near.map((value, place) => (place === tap ? value + by : value))
  // Early taps are held to a stricter limit than late ones: an error of 0.001 at tap 10 fails,
  // while at tap 100 one of 0.01 passes and one of 0.1 fails.
  const results = [
    ears(near, far),
    ears(far, near),
    ears(changed(100, 0.01), far),
    ears(changed(100, 0.1), far),
    ears(changed(10, 0.001), far),
    ears(silence.subarray(0, 128), far),
  ]
  const verdicts = results.map((heard) => checkOutputValues(heard, SECOND).isGood)
  expect(verdicts).toEqual([true, false, true, false, false, false])
})

test('the self-test leaves no audio node running', async () => {
  const create = vi.spyOn(BaseAudioContext.prototype, 'createScriptProcessor')
  onTestFinished(() => create.mockRestore())
  await new BinauralPlayer().playTests()
  const nodes = create.mock.results.map(({ value }) => value as ScriptProcessorNode)
  // One node for each of the three sample rates; a handler of null shows that its limiter was
  // destroyed.
  expect(nodes.map(({ onaudioprocess }) => onaudioprocess)).toEqual([null, null, null])
})

/** A player whose output can be read. The film's left channel is always at 0.2, the right one at 0.4. */
function playLevel() {
  // 9600 samples, ten times as long as a fade, so the last sample is heard at settled gains.
  const length = SECOND / 5
  const context = new OfflineAudioContext(2, length, SECOND)
  const buffer = context.createBuffer(2, length, SECOND)
  buffer.getChannelData(0).fill(0.2)
  buffer.getChannelData(1).fill(0.4)
  const film = new AudioBufferSourceNode(context, { buffer })
  film.start()
  // An arrow function could not be called with `new`. The object returned here takes the place of
  // the new one, so the player renders into the offline context and gets `film` as the sound of
  // whatever element it is given.
  vi.stubGlobal('AudioContext', function () {
    return Object.assign(context, { createMediaElementSource: () => film })
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const player = new BinauralPlayer()
  player.playMediaElement(document.createElement('video'), true, false)
  return {
    player,
    /** The last sample of each ear. */
    async hear() {
      // An offline context renders only once, so every change to the player must come before this
      // call.
      const heard = await context.startRendering()
      return [heard.getChannelData(0).at(-1), heard.getChannelData(1).at(-1)]
    },
  }
}

// The levels follow from 0.2 and 0.4. At -6 dB the factor is 0.501, so 0.2 becomes 0.1002. In
// space each ear gets about half of a constant level, so the left channel alone gives 0.1 on both
// sides. Limited to -20 dB, which is 0.1, the louder channel needs a gain of 0.25, and both get
// it: 0.05 and 0.1.
test.each<[string, (player: BinauralPlayer) => unknown, number[]]>([
  ['softer', (player) => player.setGain(-6), [0.1002, 0.2005]],
  ['balanced', (player) => (player.setGainLeft(6), player.setGainRight(-20)), [0.3991, 0.04]],
  ['muted on one side', (player) => player.muteLeft(true), [0, 0.4]],
  ['muted on one side, in space', (player) => (player.muteRight(true), player.set3dOn(true)), [0.1, 0.1]],
  ['muted', (player) => player.muteAll(true), [0, 0]],
  ['heard again', (player) => (player.muteAll(true), player.muteAll(false)), [0.2, 0.4]],
  [
    'led another way',
    (player) => (player.setGain(-6), player.createBinauralizerGraph(true, false)),
    [0.1002, 0.2005],
  ],
  [
    'led past the convolvers',
    (player) => (player.set3dOn(true), player.createBinauralizerGraph(false, false)),
    [0.2, 0.4],
  ],
  [
    'limited',
    (player) => (player.createBinauralizerGraph(false), player.setLimiterThreshold(-20)),
    [0.05, 0.1],
  ],
])('a film can be %s', async (_, change, loudness) => {
  const { player, hear } = playLevel()
  change(player)
  const heard = await hear()
  loudness.forEach((level, ear) => expect(heard[ear]).toBeCloseTo(level, 3))
})

test('a renderer tells how late and how exact it is', async () => {
  const { player } = playLevel()
  // Brings in the limiter, which `playLevel` leaves out; while unconnected it reports a delay of
  // 0. The attack of 10 ms then makes 480 samples.
  player.createBinauralizerGraph()
  player.setLimiterAttack(10)
  await player.playTests()
  expect(player.getStatistics()).toMatch(
    /^sample rate = 48000, delay = 480 \(samples\) 10 \(ms\) , frame size = 256 \(samples\) , is Binaural Module ok = true , maxErrorOuputTest = \d/,
  )
})

test('a limiter keeps what comes out of it, until its record is full, though nobody hears it', async () => {
  const context = new OfflineAudioContext(1, 4096, SECOND)
  const limiter = new LimiterNode(context, 1, 1500)
  limiter.mute(true)
  limiter.connect(context.destination)
  const source = new ConstantSourceNode(context, { offset: 0.5 })
  source.connect(limiter.getScriptNode())
  source.start()
  const heard = await context.startRendering()
  expect(heard.getChannelData(0)).toEqual(new Float32Array(4096))
  expect(limiter.getRecordIndexWrite()).toBe(1500)
  // The record is taken before the output is silenced. Its first 960 samples come from the empty
  // delay line; 0.5 lies below the threshold and follows unchanged.
  expect(limiter.getRecordBuffer()).toEqual([new Float32Array(1500).fill(0.5, 960)])
})

test('the user switches 3D audio beside the volume, where the host offers it', async () => {
  const { player, root, told, control } = await playFilm()
  const isPressed = () => control('Audio 3D').getAttribute('aria-pressed')
  // The slider stays open while the pointer is over it.
  await userEvent.hover(await soon(() => control('Désactiver le son')))
  expect(root.querySelector('.volume-component__binaural')).toBeNull()
  player.enable3DAudio(true)
  await soon(() => expect(isPressed()).toBe('false'))
  for (const state of [true, false, true]) {
    await userEvent.click(control('Audio 3D'))
    expect(told.at(-1)).toEqual([UserEvents.AUDIO_3D_TOGGLED, { origin: 'button_click', state }])
    expect(isPressed()).toBe(String(state))
  }
  // The loop ends with 3D audio on, so the film now sounds through the audio graph and must still
  // advance.
  const time = player.getCurrentTime()
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(time + 0.5))

  // 3D audio is on at this point, and the player that is set up anew must begin with it off.
  player.reset()
  await player.init()
  player.enable3DAudio(true)
  await soon(() => expect(isPressed()).toBe('false'))
})
