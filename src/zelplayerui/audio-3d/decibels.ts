/**
 * Amplitude factors, not power: 20 dB is 10, and a factor of 0 gives -Infinity.
 */
export const fromDecibels = (decibels: number) => 10 ** (decibels / 20)
export const toDecibels = (factor: number) => 20 * Math.log10(factor)
