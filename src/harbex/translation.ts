/*
 * Turns an entry of the failure table and the values of one failure into a record with a code, a
 * finished message and the values used. The table is constant data whose messages carry
 * placeholders; getError reads the placeholder names out of the message, picks a way of filling
 * them by the shape of the values, and writes the text in a single pass. No call leaves anything
 * behind for the next. getInvalidDiff stands apart from this: it marks the characters of a text
 * that a pattern refuses.
 */
import { codes } from './api/downloads/codes'

const { ERRORS } = codes

export interface MessageEntry {
  /**
   * Not unique to an entry: the failures of removing, resuming and stopping share INTERNAL_ERROR,
   * and BROKEN serves both a download and a manifest id. Code that must tell such failures apart
   * needs more than this number.
   */
  code: number
  /** Placeholders are names between percent signs. */
  message: string
}

/** The engine's failures. Their texts are English; the window shows the user texts of its own. */
export const translationErrors = {
  downloads: {
    _GENERAL: {
      code: ERRORS.INTERNAL_ERROR,
      message: 'Sorry we are unable to process your request - some internal error occurred',
    },
    ALREADY_FINISHED: {
      code: ERRORS.FINISHED,
      message: "This download '%manifestId%' has been already finished.",
    },
    ALREADY_REMOVED_ALL_UNFINISHED: {
      code: ERRORS.REMOVED,
      message: 'All unfinished downloads have been already removed, nothing left.',
    },
    ALREADY_RESUMED: {
      code: ERRORS.RESUMED,
      message: "This download '%manifestId%' has been already resumed.",
    },
    ALREADY_STOPPED: {
      code: ERRORS.STOPPED,
      message: "This download '%manifestId%' has been already stopped or has been already downloaded.",
    },
    ALREADY_STOPPED_ALL: { code: ERRORS.STOPPED, message: 'There are no downloads to be stopped.' },
    ALREADY_STARTED: {
      code: ERRORS.STARTED,
      message: "This download '%manifestId%' has been already started.",
    },
    BROKEN_CANNOT_BE_RESUMED: {
      code: ERRORS.BROKEN,
      message: "This download '%manifestId%' is broken and cannot be resumed.",
    },
    INFO_FAILED: { code: ERRORS.INFO, message: "Gettting info of download '%manifestId%' failed." },
    REMOVING_ALL_FAILED: { code: ERRORS.INTERNAL_ERROR, message: 'Removing of all downloads failed.' },
    REMOVING_ALL_UNFINISHED_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: 'Removing of all unfinished downloads failed.',
    },
    REMOVING_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Removing of download '%manifestId%' failed.",
    },
    RESUMING_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Resuming of download '%manifestId%' failed.",
    },
    UPDATE_DOWNLOAD_FOLDER_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Updating of download folder for '%manifestId%' failed.",
    },
    STOPPING_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Stopping of download '%manifestId%' failed.",
    },
    SAVING_PERSISTENT_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Saving persistent info for download '%manifestId%' failed.",
    },
    SAVING_DATA_FAILED: {
      code: ERRORS.INTERNAL_ERROR,
      message: "Saving data for download '%manifestId%' failed.",
    },
    STOPPING_ALL_FAILED: { code: ERRORS.INTERNAL_ERROR, message: 'Stopping all downloads failed.' },
    UNFINISHED: { code: ERRORS.UNFINISHED, message: 'This download is not ready yet.' },
  },
  manifests: {
    NOT_FOUND: { code: ERRORS.NOT_FOUND, message: "Manifest with id='%manifestId%' not found." },
    LOADING_FAILED: { code: ERRORS.LOADING, message: "Could not load manifest from url '%manifestUrl%'." },
    LIST_LOADING_FAILED: { code: ERRORS.LOADING, message: 'Could not load list of manifests.' },
    FOLDER_ALREADY_EXISTS: {
      code: ERRORS.EXISTS,
      message: "Folder for manifest with id ='%manifestId%' already exists.",
    },
    INVALID_ID: {
      code: ERRORS.BROKEN,
      message: "Provided custom id for manifest is not valid: ('%invalid%')",
    },
  },
} as const satisfies Record<string, Record<string, MessageEntry>>

/**
 * 0, false and the empty string are real values and are written into the message; only undefined
 * counts as no value.
 */
export type Fill = string | number | boolean

/** A failure as the window receives it; the back end adds `errorId` and `details` when it sends one. */
export interface LibraryError {
  code: number
  /**
   * The finished text: placeholders that got a value are already replaced, and those left without
   * one still stand between their percent signs.
   */
  msg: string
  /** What was put into the message: one record for each placeholder. */
  keys?: Record<string, Fill>[]
  errorId?: string
  /**
   * Typed unknown, so a reader has to check its shape before using it.
   */
  details?: unknown
}

/**
 * A name is made of letters, digits, underscores and hyphens, so a percent sign followed by a
 * space starts no placeholder. The g flag is needed by matchAll, which throws without it, and by
 * replace to reach every occurrence. Both can share this one object: matchAll works on a copy and
 * replace starts again from the beginning, whereas test or exec would carry lastIndex over to the
 * next call.
 */
const PLACEHOLDER = /%([\w-]+)%/g

/**
 * The error record of an entry. One value fills every placeholder, several fill the distinct placeholders in the
 * order of their appearance, a record fills those that it names, and no value empties them all.
 */
export function getError(
  entry: MessageEntry | undefined,
  ...values: (Fill | Fill[] | Record<string, Fill>)[]
): LibraryError {
  // A lookup that found no entry still gives a usable record, with the general code taken from
  // codes itself and not from ERRORS. The values passed along are dropped.
  if (!entry) return { code: codes.GENERAL, msg: 'Internal Error' }
  // Names in order of appearance, repeats included: "%a% %b% %a%" gives a, b, a. The branches
  // below depend on this order.
  const names = [...entry.message.matchAll(PLACEHOLDER)].map((match) => match[1] ?? '')
  // Several arguments are handled as one array, so passing 'x', 'y' equals passing ['x', 'y']. The
  // cast holds only if none of several arguments is itself an array or a record.
  const value = values.length > 1 ? (values as Fill[]) : values[0]

  let keys: Record<string, Fill>[]
  let fill: (name: string) => Fill | undefined
  // This test has to come before the one for objects, since typeof also answers 'object' for an
  // array.
  if (Array.isArray(value)) {
    // Repeats are removed before values are paired by position: for "%a% %b% %a%" and ['x', 'y'],
    // a gets x in both places and b gets y. With ['x'] alone the slice keeps only a, so %b% stays
    // in the text as written. Values beyond the last distinct name are ignored.
    const filled = new Map(
      [...new Set(names)].slice(0, value.length).map((name, i) => [name, value[i] ?? '']),
    )
    keys = [...filled].map(([name, text]) => ({ [name]: text }))
    fill = (name) => filled.get(name)
  } else if (typeof value === 'object') {
    // Lists whatever the record holds, including names that the message does not use, so keys can
    // carry more than the text shows.
    keys = Object.entries(value).map(([name, text]) => ({ [name]: text }))
    // Only the record's own properties count; otherwise a placeholder such as %constructor% would
    // be filled with something inherited from Object.prototype.
    fill = (name) => (Object.hasOwn(value, name) ? value[name] : undefined)
  } else {
    // Here repeats are kept: one value for "%a% %a%" gives two equal records, while the array
    // branch gives one for each distinct name.
    keys = value === undefined ? [] : names.map((name) => ({ [name]: value }))
    fill = () => value ?? ''
  }

  // The nullish test keeps 0 and false as text and puts the placeholder back when there is no
  // value. Using a function means that "$&" or "$1" inside a value is inserted literally, and the
  // single pass means that a value containing "%b%" is not expanded in turn.
  const msg = entry.message.replace(PLACEHOLDER, (written, name: string) => String(fill(name) ?? written))
  // An empty list is left out entirely, so a reader must expect keys to be absent, not empty.
  return keys.length > 0 ? { code: entry.code, msg, keys } : { code: entry.code, msg }
}

/** The text with every character that keeps it from matching the pattern wrapped in the two tags. */
export function getInvalidDiff(
  text: string,
  pattern: RegExp,
  openingTag: string,
  closingTag: string,
): string {
  const marked: string[] = []
  // Grows only by accepted characters, so one refused character does not spoil the test of those
  // after it.
  let valid = ''
  for (const character of text.split('')) {
    // Tests the accepted beginning plus the new character, so the pattern has to match every
    // beginning of a valid text. With /^[a-z]+$/ and square brackets as tags, "a1b" is tested as
    // "a", "a1" and "ab" and gives "a[1]b"; with /^\d{3}$/ even "123" is marked throughout,
    // because "1" alone fails. The pattern must not have the g or y flag, as test would then start
    // from the lastIndex left by the previous character.
    const isValid = pattern.test(valid + character)
    if (isValid) valid += character
    marked.push(isValid ? character : openingTag + character + closingTag)
  }
  return marked.join('')
}
