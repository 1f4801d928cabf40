import { log } from '@/renderer/utils/log'
import { XmlObjectConverter, type XmlElement } from './XmlObjectConverter'

/** The kind of identifier that proves a sign-on. */
const SAU = 'sau'

interface Answer {
  identifiers_asArray?: { ident_asArray?: { _name?: string; _value?: string }[] }[]
  error?: { code?: unknown; message?: unknown }
}

/** Reads the XML answers of the sign-on service. */
export class QuorixResponseParser {
  /** Whether the answer proves a valid session. The value of the proof does not matter. */
  parse(body: string): boolean {
    const identifiers = this.read(body)?.identifiers_asArray?.[0]?.ident_asArray ?? []
    return identifiers.some(({ _name, _value }) => _name === SAU && _value !== undefined)
  }

  /** The code and message of an error; of an answer that can't be read, the whole body. */
  parseError(body: string): { code: string; message: string } {
    const { code = '', message = body } = this.read(body)?.error ?? {}
    return { code: String(code), message: String(message) }
  }

  private read(body: string): Answer | undefined {
    const document = new XmlObjectConverter().xml_str2json(body)
    if (!document) log.error('QuorixTranslator : parsing the response failed')
    return document?.['DrelmResponse'] as XmlElement | undefined
  }
}
