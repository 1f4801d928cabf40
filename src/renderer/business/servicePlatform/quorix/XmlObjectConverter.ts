/** A converted element: its parts by name, or just the text that is all it holds. */
export type XmlValue = string | XmlElement

export interface XmlElement {
  [name: string]: unknown
}

/** Converts the attributes whose text passes `test`. */
export interface AttributeMatcher {
  test(value: string): boolean
  convert(value: string): unknown
}

/**
 * Turns XML into plain objects. An attribute is a member with `_` before its name, a child element one with its local
 * name. The member with `_asArray` after that name always lists all such children. An element that holds nothing but a
 * text becomes the text.
 */
export class XmlObjectConverter {
  constructor(
    private readonly matchers: AttributeMatcher[] = [],
    private readonly attributePrefix = '_',
    private readonly ignoreRoot = false,
  ) {}

  /** Nothing when the text is no well-formed XML. */
  xml_str2json(text: string): XmlElement | null {
    const document = this.parseXmlString(text)
    return document && this.xml2json(document)
  }

  parseXmlString(text: string): Document | null {
    try {
      const document = new DOMParser().parseFromString(text, 'text/xml')
      return document.getElementsByTagName('parsererror').length ? null : document
    } catch {
      return null
    }
  }

  xml2json({ documentElement: root }: Document): XmlElement {
    const value = this.convert(root)
    return this.ignoreRoot ? (value as XmlElement) : { [root.localName]: value }
  }

  private convert(element: Element): XmlValue {
    const { prefix, attributes, childNodes } = element
    const onlyChild = childNodes.length === 1 && !attributes.length && !prefix ? childNodes[0] : undefined
    if (onlyChild?.nodeType === Node.TEXT_NODE) return onlyChild.nodeValue ?? ''

    const result: XmlElement = { __cnt: childNodes.length + attributes.length + (prefix ? 1 : 0) }
    const texts: string[] = []
    const sections: string[] = []
    for (const node of childNodes) {
      if (node.nodeType === Node.TEXT_NODE) texts.push(node.nodeValue ?? '')
      else if (node.nodeType === Node.CDATA_SECTION_NODE) sections.push(node.nodeValue ?? '')
      else if (node.nodeType === Node.ELEMENT_NODE) {
        const child = node as Element
        addChild(result, child.localName, this.convert(child))
      }
    }
    for (const { name, value } of attributes) result[this.attributePrefix + name] = this.attributeValue(value)
    if (prefix) result['__prefix'] = prefix
    if (texts.length) result['__text'] = oneOrAll(texts)
    if (sections.length) result['__cdata'] = oneOrAll(sections)
    if (texts.length || sections.length) {
      // Lets callers use an element with attributes as the text that it holds.
      Object.defineProperty(result, 'toString', { value: () => [...texts, ...sections].join('') })
    }
    return result
  }

  /** Of several matchers that accept the value, the last one converts it. */
  private attributeValue(value: string): unknown {
    const matcher = this.matchers.findLast((each) => each.test(value))
    return matcher ? matcher.convert(value) : value
  }
}

/** `parent[name]` is the child itself, or the list once there are several. */
function addChild(parent: XmlElement, name: string, child: XmlValue): void {
  const list = (parent[`${name}_asArray`] ??= []) as XmlValue[]
  list.push(child)
  parent[name] = oneOrAll(list)
}

function oneOrAll<Item>(items: Item[]): Item | Item[] {
  return items.length === 1 ? items[0]! : items
}
