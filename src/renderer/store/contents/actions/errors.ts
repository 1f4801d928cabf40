/** What the user is told of a download that did not start. */
import { i18n, type TextKey } from '@/i18n'
import { verdictOn } from '@/renderer/business/download/verdict'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import type { ErrorDetails } from '@/renderer/model/error/JexError'
import { VodError } from '@/renderer/model/error/VodError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { escapeMarkup } from '@/renderer/utils/markup'
import { announce } from '../../session-errors'
import type { Context } from '../../tables'

interface Message {
  text: TextKey
  /** The platform's own code is appended. */
  withCode?: boolean
}

/**
 * A function where the text depends on the purchase or on the wish for a permanent copy.
 */
type Rule = Message | ((video: Video, permanent: boolean) => Message)

const takenElsewhere: Message = { text: 'DOWNLOAD_ERROR_DIGITAL_COPY_ALREADY_DOWNLOADED' }
const notAvailable: Message = { text: 'DOWNLOAD_ERROR_VIDEO_NOT_AVAILABLE', withCode: true }

/**
 * Codes without an entry get the general text. The keys are those of `DownloadErrorType`, so
 * `downloadErrorText` looks here only for a `DownloadError`; a `VodError` that happens to have the
 * same number does not match.
 */
const rules: { [Code in number | string]?: Rule } = {
  // This limit has three texts: one for a permanent copy, whether bought or not, and else one for
  // a purchase and one for a rental.
  [DownloadErrorType.DOWNLOAD_VYK_MAX_SIMULTANEOUS_VIEW_REACHED_ERROR]: ({ isPurchased }, permanent) => {
    if (permanent) return takenElsewhere
    return {
      text: isPurchased ? 'DOWNLOAD_ERROR_VIEW_MAX_REACHED_SELL' : 'DOWNLOAD_ERROR_VIEW_MAX_REACHED_RENT',
    }
  },
  [DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_ERROR]: (_, permanent) =>
    permanent ? takenElsewhere : { text: 'DOWNLOAD_ERROR_MAX_TERMINAL_EXCEDEED' },
  [DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_UNREGISTRATION_ERROR]: {
    text: 'DOWNLOAD_ERROR_TERMINAL_UNREGISTRATION',
  },
  [DownloadErrorType.DOWNLOAD_VYK_INVALID_TICKET]: notAvailable,
  [DownloadErrorType.DOWNLOAD_VYK_ARTICLE_NOT_SUPPORTED_BY_TERMINAL]: notAvailable,
  [DownloadErrorType.DOWNLOAD_VYK_TICKET_NOT_ACTIVATED]: notAvailable,
  [DownloadErrorType.DOWNLOAD_VYK_NO_PERMANENT_DOWNLOAD_FOR_RENT]: {
    text: 'DOWNLOAD_ERROR_NO_PERMANENT_DOWNLOAD_FOR_RENT',
  },
  [DownloadErrorType.DOWNLOAD_NO_SPACE_LEFT]: { text: 'DOWNLOAD_ERROR_NO_SPACE_LEFT' },
}

export function isWithoutSpace(error: unknown): boolean {
  return error instanceof DownloadError && error.details.code === DownloadErrorType.DOWNLOAD_NO_SPACE_LEFT
}

/** The message as markup. */
export function downloadErrorText(error: unknown, video: Video, permanent: boolean): string {
  // Decided before the codes: the message about the country needs neither title nor code.
  if (verdictOn(error) === 'abroad') return i18n.t('USER_NOT_IN_ALLOWED_COUNTRY')
  // An error of another class has no details; it finds no rule and gets the general text without a
  // code.
  const { code = '', apiCode } = detailsOf(error)
  const rule = (error instanceof DownloadError && rules[code]) || { text: 'DOWNLOAD_ERROR', withCode: true }
  const { text, withCode } = typeof rule === 'function' ? rule(video, permanent) : rule
  // An `apiCode` of 2355 gives ` ( code : 2355 )`; a missing one, or 0, gives nothing.
  const suffix = withCode && apiCode ? ` ( code : ${escapeMarkup(apiCode)} )` : ''
  // Escaped because the message is shown as HTML, where angle brackets in a title would be read as
  // a tag.
  return i18n.t(text, { VIDEO: escapeMarkup(video.title) }) + suffix
}

/**
 * Shows the message of a failure, and throws the failure again. A lost session or a maintenance is announced instead.
 */
export function parseDownloadError(
  error: unknown,
  { commit }: Pick<Context<'Contents'>, 'commit'>,
  video: Video,
  permanent: boolean,
): never {
  const verdict = verdictOn(error)
  if (verdict === 'ended') {
    announce(error)
    throw error
  }
  log.error('[Contents][A] ', error)
  const content = downloadErrorText(error, video, permanent)
  const { code: errorType } = detailsOf(error)
  // Not awaited: the failure below is thrown at once, while the message can stay open for long.
  void MessageOverlayService.getInstance()
    .alertOnce({ content, html: true, errorType })
    .then(() => {
      if (verdict !== 'abroad') return log.info('close alert')
      // Only after the closing, and before the event, so that those who listen for it already find
      // the user marked as abroad.
      commit('Authentication/setInAllowedCountry', false, { root: true })
      bus.$emit(Events.REFRESH_VIDEO)
    })
  throw error
}

/**
 * Details are taken from these two classes only; a plain `Error` gives an empty object, so that
 * callers can still take fields from the result.
 */
function detailsOf(error: unknown): ErrorDetails {
  return error instanceof DownloadError || error instanceof VodError ? error.details : {}
}
