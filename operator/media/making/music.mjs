/**
 * The films' music, computed. Each film has one piece in two versions that nobody confuses: the French one is an
 * accordion's, in three time; the English one belongs to bells and a soft bass, in four.
 */
import { numbers } from './drawing.mjs'

export const sampleRate = 32_000

/** `root` is a MIDI note, `chords` are steps of the scale, one to a bar. */
const pieces = {
  lighthouse: { root: 57, scale: 'minor', chords: [0, 5, 2, 6], bar: 2, seed: 3, noise: 'sea' },
  orbits: { root: 60, scale: 'major', chords: [0, 4, 5, 3], bar: 2, seed: 11, noise: null },
  midnight: { root: 55, scale: 'minor', chords: [0, 3, 6, 2], bar: 2, seed: 8, noise: 'clock' },
  shapes: { root: 58, scale: 'major', chords: [0, 5, 3, 4], bar: 2, seed: 17, noise: 'drums' },
}
const scales = { major: [0, 2, 4, 5, 7, 9, 11], minor: [0, 2, 3, 5, 7, 8, 10] }

const turn = Math.PI * 2

/** Each gives the value of a note of `pitch` hertz, `age` seconds after its start; it is held for `held` seconds. */
const instruments = {
  accordion(pitch, age, held) {
    let value = 0
    for (const reed of [0.9965, 1.0035]) {
      for (let partial = 1; partial <= 7; partial++)
        value += Math.sin(turn * pitch * reed * partial * age) / partial ** 1.35
    }
    const swell = Math.min(1, age / 0.05) * Math.min(1, Math.max(0, (held - age) / 0.09))
    return value * 0.2 * swell
  },
  bell(pitch, age) {
    const shimmer = 1.6 * Math.exp(-age * 5) * Math.sin(turn * pitch * 3 * age)
    return (Math.sin(turn * pitch * age + shimmer) + 0.3 * Math.sin(turn * pitch * 2 * age)) * Math.exp(-age * 2.6) * 0.5
  },
  pluck(pitch, age) {
    let value = 0
    for (let partial = 1; partial <= 5; partial++)
      value += (Math.sin(turn * pitch * partial * age) / partial) * Math.exp(-age * (2 + partial * 1.6))
    return value * 0.42 * Math.min(1, age / 0.004)
  },
  pad(pitch, age, held) {
    const swell = Math.min(1, age / 0.7) * Math.min(1, Math.max(0, (held - age) / 0.5))
    return (Math.sin(turn * pitch * age) + 0.5 * Math.sin(turn * pitch * 1.004 * age)) * 0.16 * swell
  },
}

/** A phrase of four bars, sung twice with another ending, then its answer: notes as steps of the scale. */
function melody(piece, beats, bars) {
  const random = numbers(piece.seed)
  const phrase = (chords) =>
    chords.map((chord) => {
      const notes = []
      for (let beat = 0; beat < beats; ) {
        const long = beat === 0 ? (random() < 0.5 ? 2 : 1) : random() < 0.3 ? 0.5 : 1
        const step = beat === 0 ? chord + [0, 2, 4][Math.floor(random() * 3)] : notes.at(-1).step + (random() < 0.5 ? 1 : -1)
        notes.push({ beat, long: Math.min(long, beats - beat), step: Math.max(0, Math.min(11, step)) })
        beat += long
      }
      return notes
    })
  const first = phrase(piece.chords)
  const answer = phrase(piece.chords)
  const close = [{ beat: 0, long: beats, step: 7 }]
  return Array.from({ length: bars }, (_, bar) => {
    if (bar === bars - 1) return close
    return (Math.floor(bar / 4) % 4 === 2 ? answer : first)[bar % 4]
  })
}

function noises(kind, add, seconds) {
  const random = numbers(99)
  if (kind === 'sea') {
    let soft = 0
    for (let at = 0; at < seconds * sampleRate; at++) {
      soft += (random() * 2 - 1 - soft) * 0.06
      add(at, soft * (0.1 + 0.09 * Math.sin((at / sampleRate) * 0.9)), 0)
    }
  }
  const knock = (start, pitch, fall, loud, hiss = 0) => {
    for (let i = 0; i < sampleRate * 0.25; i++) {
      const age = i / sampleRate
      const tone = Math.sin(turn * pitch * age * (1 + 0.6 * Math.exp(-age * 60)))
      add(Math.round(start * sampleRate) + i, (tone * (1 - hiss) + (random() * 2 - 1) * hiss) * loud * Math.exp(-age * fall), 0)
    }
  }
  if (kind === 'clock') {
    for (let second = 0; second < 24; second++) knock(second, second % 2 ? 900 : 1150, 90, 0.3)
    for (let stroke = 0; stroke < 4; stroke++) knock(24 + stroke * 1.5, 262, 12, 0.5)
  }
  if (kind === 'drums') {
    for (let beat = 0; beat < (seconds - 2) * 2; beat++) {
      knock(beat / 2, 62, 20, 0.55)
      knock(beat / 2 + 0.25, 4000, 70, 0.12, 1)
    }
  }
}

/** A small room: four echoes that feed themselves, apart for the left and the right ear. */
function room(dry, lengths) {
  const wet = new Float32Array(dry.length)
  for (const length of lengths) {
    const line = new Float32Array(length)
    let soft = 0
    for (let at = 0; at < dry.length; at++) {
      const heard = line[at % length]
      soft += (heard - soft) * 0.55
      line[at % length] = dry[at] + soft * 0.76
      wet[at] += heard
    }
  }
  return wet
}

/** 16-bit stereo samples of the piece, `seconds` long. */
export function compose(name, language, seconds) {
  const piece = pieces[name]
  const french = language === 'fre'
  const beats = french && name !== 'shapes' ? 3 : 4
  const bars = Math.ceil(seconds / piece.bar)
  const beat = piece.bar / beats
  const total = seconds * sampleRate
  const sides = [new Float32Array(total), new Float32Array(total)]
  /** `place`: -1 left, 1 right. */
  const add = (at, value, place) => {
    if (at >= total) return
    sides[0][at] += value * (1 - place * 0.5)
    sides[1][at] += value * (1 + place * 0.5)
  }
  const play = (instrument, step, octave, start, held, loud, place) => {
    const note = piece.root + octave * 12 + scales[piece.scale][((step % 7) + 7) % 7] + Math.floor(step / 7) * 12
    const pitch = 440 * 2 ** ((note - 69) / 12)
    const length = Math.round((instrument === 'accordion' || instrument === 'pad' ? held : 1.8) * sampleRate)
    const first = Math.round(start * sampleRate)
    for (let i = 0; i < length; i++) add(first + i, instruments[instrument](pitch, i / sampleRate, held) * loud, place)
  }
  melody(piece, beats, bars).forEach((notes, bar) => {
    const start = bar * piece.bar
    const chord = bar === bars - 1 ? 0 : piece.chords[bar % 4]
    play('pluck', chord, -2, start, 1, 0.62, 0)
    if (french) {
      for (let after = 1; after < beats; after++)
        for (const third of [0, 2, 4]) play('pluck', chord + third, -1, start + after * beat, 1, 0.2, -0.6)
    } else {
      for (const third of [0, 2, 4]) play('pad', chord + third, 0, start, piece.bar + 0.4, 0.5, 0.5)
      play('pluck', chord + 4, -2, start + 2 * beat, 1, 0.4, 0)
    }
    // The first bars belong to the title card: the melody comes in after them.
    if (bar < 2) return
    for (const { beat: at, long, step } of notes)
      play(french ? 'accordion' : 'bell', step, french ? 0 : 1, start + at * beat, long * beat, french ? 0.42 : 0.5, french ? 0.2 : -0.2)
  })
  noises(piece.noise, add, seconds)
  const rooms = [
    [1187, 1423, 1621, 1789],
    [1213, 1399, 1657, 1801],
  ]
  const mixed = sides.map((side, ear) => {
    const wet = room(side, rooms[ear])
    return side.map((value, at) => value + wet[at] * 0.13)
  })
  const peak = mixed.reduce((high, side) => side.reduce((most, value) => Math.max(most, Math.abs(value)), high), 0)
  const samples = new Int16Array(total * 2)
  for (let at = 0; at < total; at++) {
    const fade = Math.min(1, at / sampleRate / 0.3, (total - at) / sampleRate / 1.6)
    for (const ear of [0, 1]) samples[at * 2 + ear] = Math.round((mixed[ear][at] / peak) * 0.8 * 32767 * fade)
  }
  return samples
}
