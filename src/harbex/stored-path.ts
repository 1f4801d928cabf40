/**
 * The path of a fragment on the disk, without the characters that some system takes in no name. A player asks for the
 * names that the manifest gives: they pass here, too.
 */
export function toStoredPath(path: string): string {
  return path.replace(/[:*?|"<>\\]/g, '_')
}
