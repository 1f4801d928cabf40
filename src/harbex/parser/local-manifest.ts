import { XMLSerializer } from '@xmldom/xmldom'
import type { ChosenRepresentations } from '../storage/records'
import { localizeAddresses } from './addresses'
import { keepFilmParts } from './film-parts'
import { isSmoothStreaming, type Manifest } from './Manifest'
import { elementsNamed, parseXml } from './xml'

/** The text of the manifest that the player reads: only the chosen representations, and they lead to stored files. */
export function parseManifestWithChoosenRepresentations(
  manifest: Manifest,
  chosen: ChosenRepresentations,
): string {
  const { adaptationSets, seconds } = manifest.presentation
  const tracks = new Set(Object.values(manifest.getChosen(chosen)).flat())
  const document = parseXml(manifest.text)
  const [setName, representationName] = isSmoothStreaming(document)
    ? ['StreamIndex', 'QualityLevel']
    : ['AdaptationSet', 'Representation']

  // The document's elements and the manifest's nodes come in the same order.
  for (const [i, set] of elementsNamed(document, setName).entries()) {
    const representations = elementsNamed(set, representationName)
    const kept = representations.filter((representation, j) => {
      const track = adaptationSets[i]?.representationColl[j]
      if (track && tracks.has(track)) return true
      representation.parentNode?.removeChild(representation)
      return false
    })
    if (kept.length === 0) set.parentNode?.removeChild(set)
  }
  if (document.documentElement) keepFilmParts(document.documentElement)
  localizeAddresses(document)
  const root = document.documentElement
  if (seconds !== undefined && !root?.getAttribute('mediaPresentationDuration')) {
    // The player would show a film without end, even if all periods tell their length.
    root?.setAttribute('mediaPresentationDuration', `PT${seconds}S`)
  }
  return new XMLSerializer().serializeToString(document)
}
