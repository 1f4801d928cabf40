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
  const document = parseXml(manifest.text)
  const [setName, representationName] = isSmoothStreaming(document)
    ? ['StreamIndex', 'QualityLevel']
    : ['AdaptationSet', 'Representation']

  // The document's elements and the manifest's nodes come in the same order.
  for (const [i, set] of elementsNamed(document, setName).entries()) {
    const representations = elementsNamed(set, representationName)
    const kept = representations.filter((representation, j) => {
      const node = manifest.adaptationSets[i]?.representationColl[j]
      if (node && isChosen(chosen[node.contentType], node.segmentInformation.representationID)) return true
      representation.parentNode?.removeChild(representation)
      return false
    })
    if (kept.length === 0) set.parentNode?.removeChild(set)
  }
  if (document.documentElement) keepFilmParts(document.documentElement)
  localizeAddresses(document)
  return new XMLSerializer().serializeToString(document)
}

/** Ids may come as numbers. */
export function isChosen(ids: readonly (string | number)[], id: string): boolean {
  return ids.some((chosen) => String(chosen) === id)
}
