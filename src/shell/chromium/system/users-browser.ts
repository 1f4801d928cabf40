/**
 * macOS hands web links and clicks in the Dock to any running copy of a browser. That can be the one that draws this
 * application's windows, although the user means his own.
 */
import { startProgram } from './open-external'

const WEB_PAGE = /^(https?|file):/
/** What a browser shows in a window that it was asked for without an address. */
const NEW_WINDOW = /^\w+:\/\/newtab\//

/** Opens such a page in the same program with the user's own profile. Pages of the browser's menus stay closed. */
export async function passToUsersBrowser(
  address: string,
  program: string,
  environment: NodeJS.ProcessEnv,
): Promise<void> {
  if (!WEB_PAGE.test(address) && !NEW_WINDOW.test(address)) return
  const bundle = /^.+?\.app(?=\/Contents\/MacOS\/)/.exec(program)?.[0]
  // As a child of this process the user's browser would have this one's permissions, not its own, for the camera, say.
  const start = bundle ? ['open', '-n', '-a', bundle, '--args'] : [program]
  await startProgram([...start, ...(WEB_PAGE.test(address) ? [address] : [])], environment)
}
