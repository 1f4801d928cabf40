import { DOMParser, type Document, type Element } from '@xmldom/xmldom'

/** Throws the first error that the parser finds; warnings pass. */
export function parseXml(text: string): Document {
  const parser = new DOMParser({
    onError: (level, message) => {
      if (level !== 'warning') throw new Error(message)
    },
  })
  return parser.parseFromString(text.replace(/^\uFEFF/, ''), 'application/xml')
}

/** Everything below `parent` that has the name, in document order. */
export function elementsNamed(parent: Document | Element, name: string): Element[] {
  return [...parent.getElementsByTagName(name)]
}

export function childrenNamed(parent: Element, name: string): Element[] {
  return [...parent.childNodes].filter((node): node is Element => node.nodeName === name)
}

/** The element and all that enclose it, the nearest first. */
export function lineage(element: Element): Element[] {
  const elements: Element[] = []
  for (let node: Element | null = element; node; node = node.parentElement) elements.push(node)
  return elements
}

export type Attributes = ReadonlyMap<string, string>

/** Attributes of the element and of all that enclose it: the nearest that says something wins. */
export function inheritedAttributes(element: Element): Attributes {
  const attributes = new Map<string, string>()
  for (const { attributes: own } of lineage(element)) {
    for (const { name, value } of own) {
      if (!attributes.get(name)) attributes.set(name, value)
    }
  }
  return attributes
}

/** The whole number that an attribute begins with, or nothing. */
export function integer(text: string | null | undefined): number | undefined {
  const value = Number.parseInt(text ?? '', 10)
  return Number.isNaN(value) ? undefined : value
}
