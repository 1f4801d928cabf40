import { EngineError } from '../errors'

/** The engine's error codes by those of dash.js. */
const codes: Readonly<Record<number, number>> = {
  10: 4013, // manifest not readable
  20: 3014, // data refused by the media source
  23: 4032,
  31: 4013,
  32: 4014, // no period to play
  34: 4006,
  35: 4032, // no decoder for it
}

/** Failures of external parts, the clock, pruned buffers and single subtitles: the film goes on without them. */
const harmless = [12, 16, 21, 29, 33]

/** 1 to 4: an error of the media element, handed on by dash.js. */
const elementErrors = [1, 2, 3, 4]

export interface DashError {
  code: number
  message: string
}

export function fromDashError({ code, message }: DashError): { error: EngineError; isFatal: boolean } {
  if (elementErrors.includes(code)) return { error: new EngineError(3016, message, { code }), isFatal: true }
  return {
    error: new EngineError(codes[code] ?? 8000, `${message} (${code})`),
    isFatal: !harmless.includes(code),
  }
}
