/*
 * Gathers the scene functions into one table that ties a motif's name to its drawing and the
 * letterings that go with it. The type of valid names and the list of them both derive from the
 * table, so a new entry reaches both without further edits.
 */
import type { Face } from '../lettering'
import type { Stage } from '../stage'
import { balloon } from './balloon'
import { city } from './city'
import { dunes } from './dunes'
import { eye } from './eye'
import { forest } from './forest'
import { house } from './house'
import { keyhole } from './keyhole'
import { lagoon } from './lagoon'
import { lighthouse } from './lighthouse'
import { moon } from './moon'
import { mountain } from './mountain'
import { planet } from './planet'
import { road } from './road'
import { shapes } from './shapes'
import { spiral } from './spiral'
import { train } from './train'
import { wave } from './wave'

/**
 * `faces` is a tuple with at least one member, so a choice from it cannot come up empty.
 * `isTitleHigh` is true or left out; `false` does not type-check.
 */
export interface Scene {
  draw: (stage: Stage) => string
  /** Letters that suit it; the seed chooses. */
  faces: readonly [Face, ...Face[]]
  /** The cover's title stands in the sky, since much happens on the ground. */
  isTitleHigh?: true
}

/**
 * `satisfies` checks the entries yet keeps the exact keys, which `Motif` needs; annotating the
 * table as a Record would widen them to string. The wave entry picks between two drawings anew
 * whenever it is drawn.
 */
export const scenes = {
  mountain: { draw: mountain, faces: ['classic', 'wide'] },
  lighthouse: { draw: lighthouse, faces: ['classic', 'poster'] },
  city: { draw: city, faces: ['poster', 'wide'], isTitleHigh: true },
  forest: { draw: forest, faces: ['classic', 'story'], isTitleHigh: true },
  road: { draw: road, faces: ['poster', 'wide'], isTitleHigh: true },
  dunes: { draw: dunes, faces: ['wide', 'classic'] },
  planet: { draw: planet, faces: ['wide'] },
  wave: { draw: (stage) => stage.pick(wave, lagoon)(stage), faces: ['poster', 'classic'] },
  eye: { draw: eye, faces: ['classic', 'poster'] },
  spiral: { draw: spiral, faces: ['poster', 'classic'] },
  balloon: { draw: balloon, faces: ['story'] },
  train: { draw: train, faces: ['classic', 'poster'] },
  house: { draw: house, faces: ['story', 'poster'] },
  keyhole: { draw: keyhole, faces: ['classic', 'story'] },
  shapes: { draw: shapes, faces: ['poster', 'wide'] },
  moon: { draw: moon, faces: ['story', 'classic'] },
} satisfies Record<string, Scene>

export type Motif = keyof typeof scenes
/**
 * `Object.keys` is typed as string[], hence the cast. The list follows the order of the entries
 * above.
 */
export const motifs = Object.keys(scenes) as Motif[]
