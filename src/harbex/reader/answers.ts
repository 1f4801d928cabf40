/** The answers to the main process's questions about manifests. `startReader` makes them in a thread of their own. */
import { getAllLinks, withoutRepeats } from '../controllers/downloadUtil'
import { checkWhole } from '../parser/check-whole'
import { parseManifestWithChoosenRepresentations } from '../parser/local-manifest'
import { Manifest } from '../parser/Manifest'
import type { ManifestObject } from '../parser/records'
import type { ChosenRepresentations, Link } from '../storage/records'

export interface ManifestSource {
  /** The download's id. */
  id: string
  url: string
  text: string
}

let last: (ManifestSource & { manifest: Manifest }) | undefined

/** Keeps the last manifest: the start of a download asks several questions about the same one. */
function read({ id, url, text }: ManifestSource): Manifest {
  if (last?.id !== id || last.url !== url || last.text !== text) {
    last = { id, url, text, manifest: new Manifest(text, url, id) }
  }
  return last.manifest
}

/** Links in one JSON text: few enough for the main process to parse without a noticeable pause. */
const LINKS = 1000

/** Characters, ten times what real manifests come to: every representation repeats the protections of its set. */
const MAX_INFO = 10_000_000

export const answers = {
  info(source: ManifestSource): ManifestObject {
    const info = read(source).getJsonInfo()
    if (JSON.stringify(info).length > MAX_INFO) throw new Error('The manifest repeats too much')
    return info
  },

  /**
   * Every fragment of the chosen representations, in lists of JSON. `folder` is the download's own; throws when the
   * manifest would store something outside it, and when they do not make a whole film.
   */
  links(source: ManifestSource, chosen: ChosenRepresentations, folder: string): string[] {
    const manifest = read(source)
    const { video, audio, text } = manifest.getChosen(chosen)
    checkWhole(manifest.presentation.periods, { video, audio, text })
    const links = withoutRepeats([video, audio, text].flatMap((tracks) => getAllLinks(folder, tracks)))
    const texts: string[] = []
    for (let start = 0; start < links.length; start += LINKS) {
      texts.push(JSON.stringify(links.slice(start, start + LINKS) satisfies Link[]))
    }
    return texts
  },

  /** The text of the manifest that the player reads. */
  localManifest: (source: ManifestSource, chosen: ChosenRepresentations): string =>
    parseManifestWithChoosenRepresentations(read(source), chosen),
}

export type Answers = typeof answers

/** `Answers` for callers that may have to wait for the reader's thread. */
export type ManifestAnswers = {
  [Name in keyof Answers]: (
    ...args: Parameters<Answers[Name]>
  ) => ReturnType<Answers[Name]> | Promise<ReturnType<Answers[Name]>>
}
