/** A link of the application's scheme among the arguments of a start; the program's own path is none. */
export function findLink(argv: readonly string[], scheme: string): string | undefined {
  return argv.find((argument) => argument.startsWith(`${scheme}:`))
}
