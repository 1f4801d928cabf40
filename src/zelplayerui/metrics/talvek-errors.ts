/** The operator's class of each error. */
import { TalvekErrorCode } from './enumerations'

const {
  TALVEK_STREAM_BROKEN_ERROR,
  TALVEK_HTTP_ERROR,
  TALVEK_DRM_OR_DECODER_ERROR,
  TALVEK_DRM_NO_LICENSE,
  TALVEK_DRM_INVALID_LICENSE,
  TALVEK_DRM_NOMORE_INVALID_LICENSE,
  TALVEK_MANIFEST_URL,
  TALVEK_UNDEFINED_PLAYER_ERROR,
} = TalvekErrorCode

/**
 * Categories of the engine's errors. One that is not named here ends in the undefined class.
 */
const NETWORK = 1
const MEDIA = 3
const PROTECTION = 6

/**
 * The one code for which the video element's own code is looked at: 3016 with 2 is an HTTP error,
 * 3015 with 2 a decoder error.
 */
const VIDEO_ERROR = 3016
/** The codes of a video element that was aborted or had a network error. */
const ABORTED_OR_NETWORK = [1, 2]

/**
 * Protection errors not listed here, such as 6005, fall back to the general DRM class.
 */
const licenceErrors: Readonly<Record<number, TalvekErrorCode>> = {
  6007: TALVEK_DRM_NO_LICENSE,
  6008: TALVEK_DRM_INVALID_LICENSE,
  6011: TALVEK_DRM_NOMORE_INVALID_LICENSE,
}

/** `elementError` is the video element's own code. */
export function talvekErrorOfEngine(
  category: number,
  code: number,
  isFatal: boolean,
  elementError = 0,
): TalvekErrorCode {
  switch (category) {
    case NETWORK:
      // Being fatal matters in this category alone: 1002 gives 10 if it ended the playback and 20
      // if not.
      return isFatal ? TALVEK_STREAM_BROKEN_ERROR : TALVEK_HTTP_ERROR
    case MEDIA:
      return code === VIDEO_ERROR && ABORTED_OR_NETWORK.includes(elementError)
        ? TALVEK_HTTP_ERROR
        : TALVEK_DRM_OR_DECODER_ERROR
    case PROTECTION:
      return licenceErrors[code] ?? TALVEK_DRM_OR_DECODER_ERROR
    default:
      return TALVEK_UNDEFINED_PLAYER_ERROR
  }
}

/**
 * Kept out of the table below because its class depends on whether the error is fatal.
 */
export const FAILED_REQUEST = 21

/** Codes of a player on a bare video element. */
const zelPlayerErrors: readonly [codes: number[], error: TalvekErrorCode][] = [
  [[3, 4, 5, 11, 100, 101, 102, 103, 104, 105, 106], TALVEK_DRM_OR_DECODER_ERROR],
  [[110, 111, 112, 113, 114, 117, 118], TALVEK_DRM_OR_DECODER_ERROR],
  [[1, 2, 20], TALVEK_MANIFEST_URL],
  [[115], TALVEK_DRM_INVALID_LICENSE],
  [[116], TALVEK_DRM_NOMORE_INVALID_LICENSE],
]

export function talvekErrorOfZelPlayer(code: number, isFatal: boolean): TalvekErrorCode {
  if (code === FAILED_REQUEST) return isFatal ? TALVEK_STREAM_BROKEN_ERROR : TALVEK_HTTP_ERROR
  // No code stands in two rows, so their order does not matter. 115 gives 42; 7 is in none and
  // gives 99.
  return zelPlayerErrors.find(([codes]) => codes.includes(code))?.[1] ?? TALVEK_UNDEFINED_PLAYER_ERROR
}
