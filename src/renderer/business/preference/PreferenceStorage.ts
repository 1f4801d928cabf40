import { ContentSortType, ResumingMode } from '@/constants'
import type { GlobalParameters } from '@/renderer/model/parameters/ParametersStore'
import {
  flag,
  oneOf,
  readFields,
  recordOf,
  text,
  type Fields,
  type Read,
  type Reader,
} from '@/renderer/utils/fields'
import { log } from '@/renderer/utils/log'
import { RecordStore } from '../contentStorage/RecordStore'

const KEY = 'preferences'

/** All preferences of one group. */
type Group<Name extends keyof GlobalParameters> = Required<Fields<GlobalParameters[Name]>>

/** A preference that this table lacks would be lost at the next start, so the compiler demands one entry for each. */
const preferences = {
  digitalCopyBackup: flag,
  audio: recordOf({ originalVersion: flag } satisfies Group<'audio'>),
  subtitles: recordOf({ enabled: flag } satisfies Group<'subtitles'>),
  display: recordOf({ normalDisplayMode: flag, alwaysOnTop: flag } satisfies Group<'display'>),
  play: recordOf({ resumingMode: oneOf(ResumingMode) } satisfies Group<'play'>),
  download: recordOf({ folder: text } satisfies Group<'download'>),
  consent: recordOf({ enabled: flag } satisfies Group<'consent'>),
  sort: oneOf(ContentSortType),
} satisfies Record<keyof GlobalParameters, Reader<unknown>>

/** The part of the window's state that is stored. */
interface PreferenceRecord {
  Parameters: { global: Read<typeof preferences> }
}

/** Keeps the user's preferences between two starts. */
export class PreferenceStorage {
  readonly store = new RecordStore<PreferenceRecord>('preferenceStore', {
    read(stored, damaged) {
      const { Parameters } = readFields(
        { Parameters: recordOf({ global: recordOf(preferences) }) },
        stored,
        damaged,
      )
      return { Parameters: { global: Parameters?.global ?? {} } }
    },
  })

  /** The stored preferences; `defaults` fill in what is missing or can't be read. */
  async restore(defaults: GlobalParameters): Promise<GlobalParameters> {
    try {
      const stored = await this.store.get(KEY)
      return merged(defaults, stored?.Parameters.global ?? {})
    } catch (error) {
      log.error('The preferences could not be read: ', error)
      return defaults
    }
  }

  async save(global: GlobalParameters): Promise<void> {
    await this.store.set(KEY, { Parameters: { global: readFields(preferences, global) } })
  }
}

/** Merges group by group, since a record of an earlier version can lack some fields of a group. */
function merged(defaults: GlobalParameters, stored: Read<typeof preferences>): GlobalParameters {
  return {
    ...defaults,
    ...stored,
    audio: { ...defaults.audio, ...stored.audio },
    subtitles: { ...defaults.subtitles, ...stored.subtitles },
    display: { ...defaults.display, ...stored.display },
    play: { ...defaults.play, ...stored.play },
    download: { folder: stored.download?.folder || defaults.download.folder },
    consent: { ...defaults.consent, ...stored.consent },
  }
}
