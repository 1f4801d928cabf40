/**
 * Name of a clear title of any length whose fragments are computed, not stored. It is served by `answerMedia` like a
 * sample title: `madeUpTitle({ fragments: 10_000, bytes: 1_000_000 })`.
 */
export function madeUpTitle(size: { fragments: number; bytes: number; seconds?: number }): string {
  return `made-up-${size.fragments}x${size.bytes}x${size.seconds ?? 2}`
}
