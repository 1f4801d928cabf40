import { ContentFilterType, ContentSortType, ResumingMode } from '@/constants'

/** The user's preferences: they outlive the run, and his session. */
export interface GlobalParameters {
  /** A backup of digital copies that the user started is running. */
  digitalCopyBackup: boolean
  /** Films begin in their original version. */
  audio: { originalVersion: boolean }
  subtitles: { enabled: boolean }
  /** The picture is not stretched; the window stays above others. */
  display: { normalDisplayMode: boolean; alwaysOnTop: boolean }
  play: { resumingMode: ResumingMode }
  /** Where new downloads go. */
  download: { folder: string }
  /** To the audience measurement; nothing until the user has answered. */
  consent: { enabled?: boolean }
  sort: ContentSortType
}

/** What lasts as long as the window's page. */
export interface SessionParameters {
  /** From 0 to 1. */
  lastPlayerVolume: number
  /** The first library is still loading. */
  starting: boolean
  networkOnline: boolean
  /** The platform announced a maintenance. */
  maintenanceMode: boolean
  filterType: ContentFilterType
  contentListScrollPosition: number
  seasonScrollPosition: number
  searchPattern: string
}

export class ParametersStore {
  session: SessionParameters = {
    lastPlayerVolume: 1,
    starting: true,
    networkOnline: true,
    maintenanceMode: false,
    filterType: ContentFilterType.ALL,
    contentListScrollPosition: 0,
    seasonScrollPosition: 0,
    searchPattern: '',
  }
  global: GlobalParameters

  constructor(
    /** The system's folder for videos. */
    readonly videoPath: string,
    downloadFolder: string,
  ) {
    this.global = {
      digitalCopyBackup: false,
      audio: { originalVersion: false },
      subtitles: { enabled: false },
      display: { normalDisplayMode: true, alwaysOnTop: false },
      play: { resumingMode: ResumingMode.LASTPOSITION },
      download: { folder: downloadFolder },
      consent: {},
      sort: ContentSortType.CREATION_DATE,
    }
  }
}
