/** Addresses in logs lose their queries: those can hold a session's tokens. */
export function withoutQueries(text: string): string {
  return text.replace(/(https?:\/\/[^\s"'?]*)\?[^\s"']*/gi, '$1')
}
