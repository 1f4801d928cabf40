/**
 * Where fragments come from, and where they go. A fragment is fetched from where the manifest's `BaseURL`s lead. It is
 * stored where the player will look for it when it reads the local manifest, so the same rule, `localAddress`, shapes
 * the addresses in that manifest and the paths of the files.
 */
import type { Document, Element } from '@xmldom/xmldom'
import { regexpProtocolRemove } from '../constants'
import { toStoredPath } from '../stored-path'
import { childrenNamed, elementsNamed, lineage } from './xml'

/** What the relative addresses of a representation are resolved against. */
export interface Bases {
  remote: URL
  /** The local manifest's address, as if the download's own folder were the root of a host. */
  local: URL
}

const FOLDER_ROOT = 'http://download.invalid/'

export function basesOf(representation: Element, manifestUrl: string): Bases {
  let remote = new URL(manifestUrl)
  let local = new URL(FOLDER_ROOT)
  for (const element of lineage(representation).reverse()) {
    const addresses = childrenNamed(element, 'BaseURL').map(textOf)
    remote = new URL(addresses[0] ?? '', remote)
    local = new URL(localAddress(addresses.find((address) => !isDropped(element, address)) ?? ''), local)
  }
  return { remote, local }
}

/**
 * The address without what would lead the player out of the download's folder: the scheme (a host becomes a folder),
 * a leading slash, and steps upward.
 */
function localAddress(address: string): string {
  const relative = address
    .trim()
    .replace(regexpProtocolRemove, '')
    .replace(/^\/+/, '')
    .split('/')
    .filter((segment) => !/^(\.|%2e){1,2}$/i.test(segment))
    .join('/')
  // After "./" nothing is taken for a scheme or a host, whatever a player puts in the place of "$RepresentationID$".
  return relative && `./${relative}`
}

/** Path of a fragment's file below the download's folder. Throws for a broken percent escape. */
export function localPath(address: string, base: URL): string {
  return toStoredPath(decodeURIComponent(new URL(localAddress(address), base).pathname.slice(1)))
}

/** Attributes of a manifest that hold addresses. */
const ADDRESS_ATTRIBUTES = [
  ['SegmentTemplate', 'media'],
  ['SegmentTemplate', 'initialization'],
  ['SegmentTemplate', 'index'],
  ['SegmentTemplate', 'bitstreamSwitching'],
  ['SegmentURL', 'media'],
  ['SegmentURL', 'index'],
  ['Initialization', 'sourceURL'],
  ['RepresentationIndex', 'sourceURL'],
  ['StreamIndex', 'Url'],
] as const

/** Makes a manifest lead to the stored fragments. */
export function localizeAddresses(manifest: Document): void {
  for (const element of elementsNamed(manifest, 'BaseURL')) {
    const address = textOf(element)
    if (element.parentElement && isDropped(element.parentElement, address))
      element.parentNode?.removeChild(element)
    else element.textContent = localAddress(address)
  }
  for (const [name, attribute] of ADDRESS_ATTRIBUTES) {
    for (const element of elementsNamed(manifest, name)) {
      const address = element.getAttribute(attribute)
      if (address) element.setAttribute(attribute, localAddress(address))
    }
  }
}

/** An absolute `BaseURL` of the root element is dropped: the presentation's host needs no folder of its own. */
function isDropped(parent: Element, address: string): boolean {
  return !parent.parentElement && regexpProtocolRemove.test(address)
}

function textOf(element: Element): string {
  return (element.textContent ?? '').trim()
}
