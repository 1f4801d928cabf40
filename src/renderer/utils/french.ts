/** The ending of a counted word. */
export function plural(count: number): string {
  return count > 1 ? 's' : ''
}
