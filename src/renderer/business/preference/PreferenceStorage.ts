import { ContentSortType, ResumingMode } from '@/constants'
import type { GlobalParameters } from '@/renderer/model/parameters/ParametersStore'
import { flag, oneOf, readFields, recordOf, text, type Read } from '@/renderer/utils/fields'
import { log } from '@/renderer/utils/log'
import { RecordStore } from '../contentStorage/RecordStore'

const KEY = 'preferences'

const preferences = {
  digitalCopyBackup: flag,
  audio: recordOf({ originalVersion: flag }),
  subtitles: recordOf({ enabled: flag }),
  display: recordOf({ normalDisplayMode: flag, alwaysOnTop: flag }),
  play: recordOf({ resumingMode: oneOf(ResumingMode) }),
  download: recordOf({ folder: text }),
  consent: recordOf({ enabled: flag }),
  sort: oneOf(ContentSortType),
}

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
