import type { Logger } from '@/log'
import { replaceFile } from '@/replace-file'
import { parseJson, readIfThere, setAside } from './files'

/** What the main process must know before any window exists. */
export type Preferences = {
  /** Frozen mode: neither the application nor its decryption module is updated any more. */
  isWNXFreezed?: true
  /** Version of the Widevine module at an earlier start. */
  lastBootWvVersion?: string
}

/** The preferences file. Every change is on disk when the call returns; values go in and out as copies. */
export class Store {
  private preferences: Preferences

  constructor(
    private readonly path: string,
    private readonly log: Logger,
  ) {
    this.preferences = this.read()
  }

  get<Key extends keyof Preferences>(key: Key): Preferences[Key] {
    return structuredClone(this.preferences[key])
  }

  set<Key extends keyof Preferences>(key: Key, value: NonNullable<Preferences[Key]>): void {
    this.preferences[key] = structuredClone(value)
    this.save()
  }

  delete(key: keyof Preferences): void {
    delete this.preferences[key]
    this.save()
  }

  private read(): Preferences {
    try {
      const text = readIfThere(this.path)
      if (text === undefined) return {}
      const content = parseJson(text)
      if (typeof content === 'object' && content !== null && !Array.isArray(content)) return content
      throw new Error('not a JSON object')
    } catch (error) {
      this.log.error(`The preferences in ${this.path} cannot be read, the application starts without:`, error)
      setAside(this.path, this.log)
      return {}
    }
  }

  private save(): void {
    try {
      replaceFile(this.path, JSON.stringify(this.preferences))
    } catch (error) {
      this.log.error(`The preferences could not be saved in ${this.path}:`, error)
    }
  }
}
