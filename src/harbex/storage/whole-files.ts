import { stat } from 'node:fs/promises'
import { inParts } from '../in-parts'
import type { LinkSave } from './records'

/**
 * The recorded fragments whose files are there in their whole length. When the machine itself goes down, the system
 * can lose what was written last.
 */
export async function wholeFiles(fragments: readonly LinkSave[]): Promise<LinkSave[]> {
  const whole: LinkSave[] = []
  for await (const part of inParts(fragments)) {
    const areWhole = await Promise.all(part.map(isWhole))
    whole.push(...part.filter((_, i) => areWhole[i]))
  }
  return whole
}

const isWhole = ({ localUrl, stats }: LinkSave) =>
  stat(localUrl).then(
    ({ size }) => size === (stats?.file_size ?? size),
    () => false,
  )
