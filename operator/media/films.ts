/** The sample films, drawn and set to music by `make-titles.mjs`. */
import type { Line } from './subtitles'

/**
 * The name is also hashed into the key id in `keys.ts`, so renaming a protected film changes both
 * its key id and its key.
 */
export interface Film {
  /** Folder in `samples/`. */
  name: string
  /**
   * Films marked true enter the table of known keys; for the id of a clear film `titleKeyId` gives
   * null.
   */
  isProtected: boolean
  /** French subtitles. */
  lines: readonly Line[]
}

/**
 * Both times are seconds from the start of the film.
 */
const line = (from: number, to: number, text: string): Line => ({ from, to, text })

/**
 * Times follow the drawings: "Bonne année !" starts at 24.2, just after the drawn clock reaches
 * twelve at 24. Retiming a drawing leaves these lines as they are.
 */
export const films: readonly Film[] = [
  {
    name: 'lighthouse',
    isProtected: true,
    lines: [
      line(1, 4.5, 'Le soleil se couche sur la mer.'),
      line(5.5, 7.9, 'Le phare s’allume.'),
      line(9, 13, 'Toute la nuit, il montre le chemin.'),
      line(16.5, 20, 'Un petit voilier suit sa lumière.'),
      line(24.5, 28, 'Et voici le matin.'),
    ],
  },
  {
    name: 'orbits',
    isProtected: true,
    lines: [
      line(1, 4.5, 'Autour de ce soleil tournent cinq planètes.'),
      line(8.5, 12, 'La plus lointaine porte un anneau.'),
      line(16.5, 20, 'Son année dure bien plus que la nôtre.'),
      line(24.5, 28, 'Une comète passe, et ne s’arrête pas.'),
    ],
  },
  {
    name: 'midnight',
    isProtected: true,
    lines: [
      line(1, 4.5, 'L’année n’a plus que quelques secondes.'),
      line(8.5, 12, 'Le dernier train traverse la ville.'),
      line(16.5, 20, 'Six, cinq, quatre...'),
      line(24.2, 28, 'Bonne année !'),
    ],
  },
  {
    name: 'shapes',
    isProtected: false,
    lines: [
      line(1, 4.5, 'Dix-huit carreaux entrent en scène.'),
      line(8.5, 12, 'Chacun tourne à son tour.'),
      line(16.5, 20, 'On change de costume.'),
      line(24.5, 28, 'Et l’on salue.'),
    ],
  },
]
