import { getError, type LibraryError, type MessageEntry } from './translation'
import { withoutQueries } from './without-queries'

/** A refusal or failure that the window receives as a `LibraryError`, with the `cause` as its `details`. */
export class LibraryFailure extends Error {
  readonly record: LibraryError

  /** `value` fills the message's placeholder: a download's id, or an address, of which the message shows no query. */
  constructor(entry: MessageEntry | undefined, value?: string, cause?: unknown) {
    const record = value === undefined ? getError(entry) : getError(entry, withoutQueries(value))
    super(record.msg, { cause })
    this.name = 'LibraryFailure'
    this.record = record
  }

  get code(): number {
    return this.record.code
  }
}
