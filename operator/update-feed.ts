/** The feed of new versions: a document for each system, and the file that it names. */
import { createHash } from 'node:crypto'
import { bytes, json } from './http/answer'
import type { Route } from './http/router'
import { route } from './http/router'
import type { Operator } from './operator'
import { refusal } from './platform/refusals'

export function updateFeed({ scenarios }: Operator): Route[] {
  /** There is nothing to install on a development machine: the file only has to arrive whole. */
  const file = () => Buffer.from(`Ciravel ${scenarios.now.updateVersion}\n`.repeat(50_000))
  const fileName = () => `ciravel-${scenarios.now.updateVersion}.bin`
  const release = () => {
    const { updateVersion: version } = scenarios.now
    const sha512 = createHash('sha512').update(file()).digest('base64')
    return json({ version, file: fileName(), size: file().length, sha512 })
  }
  return [
    route('GET', '/updates/latestv2.json', release),
    route('GET', '/updates/latestv2-mac.json', release),
    route('GET', '/updates/:file', (_call, params) => {
      if (params.file !== fileName()) throw refusal('notFound', `no update file ${params.file}`)
      return bytes(file(), 'application/octet-stream')
    }),
  ]
}
