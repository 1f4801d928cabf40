import { getError, type LibraryError, type MessageEntry } from './translation'

/** A refusal or failure that the window receives as a `LibraryError`, with the `cause` as its `details`. */
export class LibraryFailure extends Error {
  readonly record: LibraryError

  /** `value` fills the message's placeholder: a download's id, as a rule. */
  constructor(entry: MessageEntry | undefined, value?: string, cause?: unknown) {
    const record = value === undefined ? getError(entry) : getError(entry, value)
    super(record.msg, { cause })
    this.name = 'LibraryFailure'
    this.record = record
  }

  get code(): number {
    return this.record.code
  }
}
