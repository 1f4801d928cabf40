import { stat } from 'node:fs/promises'
import type { LinkSave } from './records'

/**
 * The recorded fragments whose files are there in their whole length. When the machine itself goes down, the system
 * can lose what was written last.
 */
export async function wholeFiles(fragments: readonly LinkSave[]): Promise<LinkSave[]> {
  const sizes = await Promise.all(
    fragments.map(({ localUrl }) =>
      stat(localUrl).then(
        (file) => file.size,
        () => undefined,
      ),
    ),
  )
  return fragments.filter(
    ({ stats }, i) => sizes[i] !== undefined && sizes[i] === (stats?.file_size ?? sizes[i]),
  )
}
