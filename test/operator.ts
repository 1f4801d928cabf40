/** The operator's services for a test, and an application that is configured for them. */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Configuration } from '@/configuration'
import { OperatorControl } from '../operator/control-client'
import { startOperator } from '../operator/start-operator'
import { startApplication, type Application } from './application'

export interface TestOperator {
  readonly control: OperatorControl
  /** Text of the certificate. */
  readonly ca: string
  /** The shipped configuration with the addresses of these services. */
  readonly config: Configuration
  /** Starts the application in a home folder whose configuration names these services. */
  startApplication(home: string, within?: string[]): Promise<Application>
  /** Also used to simulate a lost network. */
  close(): Promise<void>
}

export async function testOperator(): Promise<TestOperator> {
  const folder = await mkdtemp(join(tmpdir(), 'ciravel-operator-'))
  const { address, certificate, spki, close } = await startOperator({ port: 0, folder, fresh: true })
  const ca = await readFile(certificate, 'utf8')
  const shipped = await readFile(join(import.meta.dirname, '../config/config.json'), 'utf8')
  const config = shipped
    .replaceAll('https://localhost:8443', address)
    // Looks for the end of a maintenance every second.
    .replace(/("MAINTENANCE_CHECK_INTERVAL":) \d+/, '$1 1')
  let closed: Promise<void> | undefined
  return {
    control: new OperatorControl(address, ca),
    ca,
    config: JSON.parse(config) as Configuration,
    async startApplication(home, within) {
      await mkdir(join(home, 'wnx'), { recursive: true })
      await writeFile(join(home, 'wnx/config.json'), config)
      return startApplication(home, {
        args: ['--own-decryption', `--ignore-certificate-errors-spki-list=${spki}`],
        env: { NODE_EXTRA_CA_CERTS: certificate },
        within,
      })
    },
    close: () => (closed ??= close().then(() => rm(folder, { recursive: true }))),
  }
}
