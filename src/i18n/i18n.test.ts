/*
 * Checks the merged table of texts and the translator that fills it. The first test compares the
 * names between "#" in each text with the list below, while the others call `I18n.t` and look at
 * the string it returns. Each of those makes its own translator, because `useOperator` replaces
 * the texts of the instance it is called on, and a log belongs to its instance too.
 */
import { expect, test, vi } from 'vitest'
import { I18n, type TextKey, texts } from '.'
import { lang } from './fr'

/** The names that callers fill, and the texts that hold just these. */
const placeholders = [
  ['NOM PRENOM', 'HELLO'],
  ['S VIDEOS', 'HEADER_BACKUP_INDICATOR HEADER_DOWNLOAD_INDICATOR'],
  ['FILTER', 'FILTER_INDICATION FILTER_WITHOUT_CONTENT'],
  ['SIZE', 'PREFS_STORAGE_USED'],
  ['VERSION', 'VERSION SHELL WEB_ENGINE WIDEVINE CADMO ZELPLAYERUI'],
  ['PLATFORM', 'PLATFORM'],
  ['VALUE', 'KYLOBYTES MEGABYTES GIGABYTES QUICK_SEEK_TOOLTIP_LABEL_PREVIOUS QUICK_SEEK_TOOLTIP_LABEL_NEXT'],
  [
    'LINK',
    'VIDEO_LIST_SUBTITLE NO_VIDEO_MESSAGE NO_VIDEO_MESSAGE_DOWNLOAD NO_VIDEO_SUGGESTION_OFFLINE V1_DETECTED_MESSAGE',
  ],
  ['TIME', 'DURATION MOVIE_DURATION_LABEL'],
  ['REMAINING', 'COVER_RENT_SUBTITLE'],
  ['DATE', 'COVER_RENT_MAX_WATCHING_DATE_SUBTITLE'],
  ['NB S', 'COVER_SUBTITLE_NB_VIDEO_VALUE COVER_SUBTITLE_NB_EPISODE_VALUE'],
  ['NB S TOTAL', 'COVER_SUBTITLE_NB_VIDEO_DOWNLOADED COVER_SUBTITLE_NB_EPISODE_DOWNLOADED'],
  ['CONTENT', 'CONTENT_CARD_MENU_VIDEO_REMOVE CONTENT_CARD_MENU_VIDEO_REPLACE_QUALITY'],
  [
    'EPISODES',
    'BADGE_EPISODE_VALUE BADGE_DOWNLOADED_EPISODE_VALUE BADGE_DOWNLOADED_EPISODE_VALUE_SINGLE SEASON_INFO_EPISODE_VALUE SEASON_INFO_EPISODE_VALUE_SINGLE',
  ],
  [
    'VIDEO',
    'A11Y_PLAY_VIDEO A11Y_VIDEO_DOWNLOAD A11Y_VIDEO_PAUSE A11Y_VIDEO_RESUME A11Y_VIDEO_RESTART REMOVE_VIDEO_POPIN_HTML REMOVE_VIDEO_POPIN_HTML_OFFLINE REMOVE_VIDEO_POPIN_HTML_FREEZED GIVE_UP_REPLACEMENT DOWNLOAD_ERROR DOWNLOAD_ERROR_RESUME DOWNLOAD_ERROR_DIGITAL_COPY_ALREADY_DOWNLOADED NEW_VIDEO_PROVISIONED_WARNING TURN_DIGITAL_COPY_NEW_VIDEO_PROVISIONED_WARNING PLAYER_VIDEO_LICENSE_EXPIRED PLAYER_VIDEO_LICENSE_ERROR DEEPLINK_VIDEO_NOT_DOWNLOADED DEEPLINK_VIDEO_ALREADY_DOWNLOADED DEEPLINK_VIDEO_DOWNLOADING',
  ],
  ['SERIE', 'A11Y_OPEN_SERIE'],
  ['NUMBER', 'SEASON_INFO_NUMBER SEASON_BUY_MESSAGE'],
  ['FIRST LAST', 'SEASON_EPISODES_COUNT'],
  ['SEASON_NUMBER', 'SEASON_NO_EPISODES'],
  ['EPISODE_ID SEASON_ID', 'EPISODE_LINK'],
  ['SEASON_ID', 'SEASON_LINK'],
  [
    'TITLE',
    'REMOVE_PACK_POPIN_HTML REMOVE_PACK_POPIN_HTML_FREEZED REMOVE_SERIE_POPIN_HTML REMOVE_SERIE_POPIN_HTML_FREEZED',
  ],
  ['STEP STEP_TITLE TOTAL_STEP', 'DIGITAL_COPY_BACKUP_STEP_SUBTITLE'],
  ['S VOD', 'DIGITAL_COPY_BACKUP_SELECTION_DOWNLOADING DIGITAL_COPY_BACKUP_END_VOD_DOWNLOADED'],
  ['S', 'DIGITAL_COPY_BACKUP_SELECTION_SELECTED_FILES QUALITY_CHOICE_REPLACE'],
  ['AVAILABLE_SIZE DOWNLOAD_FILES_SIZE OF S SIZES THE', 'DIGITAL_COPY_BACKUP_SELECTION_SIZE_ESTIMATION'],
  ['FOLDER', 'START_WITHOUT_FOLDER'],
  ['ADDRESS', 'LINK_NOT_OPENED'],
  ['ALLVIDEOS', 'QUALITY_CHOICE_VALIDATE'],
  ['QUALITY', 'QUALITY_CHOICE_SELECT_ALL'],
] as const

// A text with names needs a row above, and a text without a row must have none. The names in a row
// stand in alphabetical order, because those found in a text are sorted before the comparison.
test('the agreed table is whole, and each text has the names that its callers fill', () => {
  const expected = new Map(
    placeholders.flatMap(([names, keys]) => keys.split(' ').map((key) => [key, names])),
  )
  // Counts `lang` alone, so an addition to `own-texts.ts` leaves this number as it is.
  expect(Object.keys(lang)).toHaveLength(386)
  for (const [key, text] of Object.entries(texts)) {
    // A name that occurs twice counts once. "#VIDEOS# téléchargement#S#" gives VIDEOS and S, which
    // are then joined as "S VIDEOS".
    const names = new Set([...text.matchAll(/#([A-Z_]+)#/g)].map((match) => match[1]))
    // The key stands on both sides so that a failure shows which text is wrong.
    expect([key, [...names].sort().join(' ')]).toEqual([key, expected.get(key) ?? ''])
  }
})

test('values are inserted as they are, wherever their name stands', () => {
  const i18n = new I18n()
  // Zero and the empty string count as values; only `undefined` would leave the name standing.
  expect(i18n.t('COVER_SUBTITLE_NB_VIDEO_VALUE', { NB: 0, S: '' })).toBe('0 vidéo disponible')
  expect(i18n.t('COVER_SUBTITLE_NB_VIDEO_VALUE', { NB: 3, S: 's' })).toBe('3 vidéos disponibles')
  // Given to `replaceAll` as a plain string, `$&` would turn into "#VIDEO#" and `$'` into whatever
  // follows the name.
  expect(i18n.t('A11Y_PLAY_VIDEO', { VIDEO: "<i>$& #1 $'</i>" })).toBe("Lire <i>$& #1 $'</i>")
  expect(i18n.t('HEADER_DOWNLOAD_INDICATOR')).toBe('#VIDEOS# téléchargement#S#')
})

test('a key without a text stands for itself, and each such call is logged', () => {
  const error = vi.fn()
  const i18n = new I18n({ error })
  // The cast is needed because `t` accepts only keys of the table.
  const unknown = 'UPDATE_AVAILABLE' as TextKey
  expect([i18n.t(unknown), i18n.t(unknown)]).toEqual([unknown, unknown])
  expect(error.mock.calls).toEqual(Array(2).fill(['i18n - Cannot find a translation for ', unknown]))
})

test('links lead to the host of the configured portal', () => {
  const i18n = new I18n()
  // Only scheme, host and port are taken over: "/portal/" is dropped, and each text keeps its own
  // path.
  i18n.useOperator('https://vod.example:9443/portal/')
  expect(i18n.t('TALVEK_HELP_LINK')).toBe('https://vod.example:9443/assistance/')
  // What cannot be parsed as a URL changes nothing, so the host set before stays.
  i18n.useOperator('no address')
  expect(i18n.t('USER_NOT_IN_ALLOWED_COUNTRY')).toContain('href="https://vod.example:9443/assistance/"')
})
