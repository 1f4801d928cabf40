import type { AuthentState, ContentFilterType, ContentSortType, OfflineStatus } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import type { EventName } from './utils/bus'

function event<Values extends unknown[] = []>(text: string): EventName<Values> {
  return text as EventName<Values>
}

/**
 * Everything that the window's parts announce to one another. The messages of the main process travel on the same
 * bus: no text here may equal one of theirs.
 */
export const Events = {
  APP_START: event('global/app/start'),
  NETWORK_ONLINE_STATUS: event<[online: boolean]>('global/NETWORK_ONLINE_STATUS'),
  VYK_MAINTENANCE_ENTER: event('global/vyk_maintenance_enter'),
  VYK_MAINTENANCE_EXIT: event('global/vyk_maintenance_exit'),
  /** The user chose to go on without the platform, with his downloads. */
  VYK_MAINTENANCE_GO_OFFLINE: event('global/vyk_maintenance_go_offline'),

  CONNECTING: event<[left: AuthentState]>('authent/connecting'),
  CONNECTED: event('authent/connected'),
  DISCONNECTING: event('authent/disconnecting'),
  DISCONNECTED: event('authent/disconnected'),
  OFFLINE_MODE: event('authent/offline'),
  USER_HAVE_BEEN_DISCONNECTED: event('authent/user_have_been_disconnected'),
  USER_NOT_ELIGIBLE: event('authent/not_eligible'),
  USER_NOT_REGISTERED: event('authent/not_registered'),
  USER_SUSPENDED: event('authent/suspended'),
  USER_NOT_IN_ALLOWED_COUNTRY: event('authent/not_allowedCountry'),

  LOGIN_AUTHENTICATE: event('login/authenticate'),
  LOGIN_CANCEL: event('login/cancel'),
  SIGNOUT: event('signout'),

  /**
   * A video's download has a new status, in the state and in its record. `details` is the engine's error name, present
   * with some statuses that the engine reports.
   */
  OFFLINE_STATUS: event<[{ id: string; status: OfflineStatus; details?: string }]>('offline/status'),

  /** The engine has ended a download for a trouble that may pass. It has kept its status. */
  DOWNLOAD_INTERRUPTED: event<[{ id: string; details?: string; httpStatus?: number }]>('offline/interrupted'),

  VIDEO_PLAY: event<[video: Video]>('content/play'),
  /** Milliseconds since the player was shown. */
  VIDEO_STOP: event<[id: string, played: number]>('content/stop'),
  VIDEO_CHOOSE_QUALITY: event<[videos: Video[]]>('content/chooseQuality'),
  VIDEO_DOWNLOAD: event<[video: Video]>('content/download'),
  VIDEO_DOWNLOAD_ERROR: event<[video: Video, details: string | undefined]>('content/downloadError'),
  VIDEO_DIGITAL_COPY: event('content/digitalCopy'),
  /** Milliseconds since the download was asked for. */
  VIDEO_DOWNLOAD_END: event<[video: Video, elapsed: number]>('content/downloadEnd'),
  /** The user confirmed the removal, which now starts. */
  VIDEO_REMOVE: event<[video: Video]>('content/remove'),
  VIDEO_REMOVED: event<[video: Video]>('content/removed'),
  VIDEO_EXPIRED: event<[id: string]>('content/expired'),
  TICKET_EXPIRED: event<[id: string]>('content/ticket_expired'),
  VIDEO_LICENSE_RENEWAL: event('content/licenseRenewal'),
  VIDEO_LICENSE_UPDATED: event<[id: string]>('content/licenseUpdated'),
  /** Asks for the catalogue anew, or for the start-up sequence while the window is still starting. */
  REFRESH_VIDEO: event('content/refresh'),
  REFRESHING_VIDEO: event('content/refreshing'),

  PLAYER_DISPLAY: event<[id: string]>('player/display'),
  /** With the video's id when the player closes because the licence or ticket has ended. */
  PLAYER_CLOSE: event<[reason?: { ticketExpired: string }]>('player/close'),
  PLAYER_TOGGLE_FULLSCREEN: event<[fullscreen: boolean]>('player/toggleFullscreen'),
  PLAYER_GO_TO_START: event('player/go_to_start'),
  PLAYER_GO_TO_END: event('player/go_to_end'),
  PLAYER_FULLSCREEN_EXITED: event('player/fullscreenExited'),
  PLAYER_FULLSCREEN_ENTERED: event('player/fullscreenEntered'),
  PLAYER_TOGGLE_PAUSE: event('player/togglePause'),
  PLAYER_PAUSED: event<[paused: boolean]>('player/stream/pause'),
  PLAYER_SEEK_TIMELINE: event('player/seek/timeline'),
  PLAYER_QUICK_SEEK: event<[forward: boolean]>('player/seek/quick'),
  PLAYER_END_QUICK_SEEK: event('player/endQuickSeek'),
  PLAYER_SET_VOLUME: event('player/setVolume'),
  PLAYER_DECREASE_VOLUME: event('player/decreaseVolume'),
  PLAYER_INCREASE_VOLUME: event('player/increaseVolume'),
  PLAYER_MUTE: event('player/mute'),
  PLAYER_UNMUTE: event('player/unmute'),
  PLAYER_VOLUME_CHANGED: event<[level: number]>('player/volume/change'),
  PLAYER_AUDIO_3D_TOGGLED: event<[on: boolean]>('player/audio3d/toggle'),
  PLAYER_MUTED: event<[muted: boolean]>('player/muted'),
  PLAYER_PLAYBACK_DURATION: event<[id: string, seconds: number]>('player/playback_duration'),
  PLAYER_PLAYTIME_UPDATED: event<[id: string, seconds: number]>('player/playtime_updated'),
  PLAYER_INFO_PANEL_SHOW: event<[shown: boolean]>('player/info/show'),
  PLAYER_LANGUAGE_PANEL_SHOW: event<[shown: boolean]>('player/language/show'),
  PLAYER_OPTIONS: event('player/options'),
  PLAYER_SHOW_OPTIONS: event('player/options/show'),
  PLAYER_OPTIONS_CLOSE: event('player/options/close'),
  PLAYER_OPTIONS_BACK: event('player/options/back'),
  PLAYER_LANGUAGE_CHANGE: event<[language: string]>('player/language/change'),
  /** The language, with "-hoh" after it for a track that describes sounds. */
  PLAYER_SUBTITLE_SHOW: event<[language: string]>('player/subtitles/show'),
  PLAYER_SUBTITLE_HIDE: event('player/subtitles/hide'),
  PLAYER_SUBTITLE_CHANGE: event<[language: string]>('player/subtitles/change'),
  PLAYER_SUBTITLES_FONT_CHANGED: event<[value: string]>('player/subtitles/custom/font'),
  PLAYER_SUBTITLES_FONT_SIZE_CHANGED: event<[value: string]>('player/subtitles/custom/fontsize'),
  PLAYER_SUBTITLES_FONT_COLOR_CHANGED: event<[value: string]>('player/subtitles/custom/fontcolor'),
  PLAYER_SUBTITLES_BACKGROUND_COLOR_CHANGED: event<[value: string]>(
    'player/subtitles/custom/backgroundcolor',
  ),
  PLAYER_SUBTITLES_DEFAULT: event('player/subtitles/custom/default'),
  PLAYER_DISPLAY_MODE_CHANGE: event('player/display/change'),

  /** The window is dimmed while the state is true. */
  TOGGLE_MODAL: event<[state: boolean]>('modal/toggle'),
  REFRESH_SEEK_BAR: event('seekbar/refresh'),
  /** `msg` is markup; `errorCode` the platform's code, or an empty text. */
  ERROR: event<[{ msg: string; errorCode: string | number }]>('error'),
  CONTENTS_SORT_BY: event<[{ sort: ContentSortType }]>('contents/sortBy'),
  CONTENTS_FILTER_BY: event<[{ filter: ContentFilterType }]>('v/filterBy'),
  EXCEPTION_DISPLAYED: event<[errorType: string | number, content: string]>('exception/displayed'),
  POWER_SUSPEND: event('power/suspend'),
  POWER_RESUME: event('power/resume'),
  /** The user wants to save his digital copies. */
  BACKUP_OPEN: event('backup/open'),
  /** No video is being saved as a digital copy any more. */
  BACKUP_ENDED: event('backup/ended'),
  BACKUP_DIGITAL_COPY_STEP:
    event<[step: 'welcome' | 'directory' | 'selection' | 'quality' | 'end']>('backup/step'),
} as const
