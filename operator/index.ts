/**
 * The operator's services on this machine. `--port=N` (0 takes any free one), `--scheme=NAME` of the application's
 * links, `--folder=PATH` for certificate and memory, `--fresh` to forget. The first line on the standard output is a
 * JSON object for the program that waits for it: `address`, `certificate` and `spki`.
 */
import { Socket } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { connect } from 'node:tls'
import { parseArgs } from 'node:util'
import { machineCertificate } from './certificate/machine-certificate'
import { startOperator } from './start-operator'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8443' },
    scheme: { type: 'string' },
    folder: { type: 'string', default: join(homedir(), '.cache', 'ciravel-operator') },
    fresh: { type: 'boolean', default: false },
  },
})

const isTaken = (error: unknown) => (error as NodeJS.ErrnoException).code === 'EADDRINUSE'

const port = Number(values.port)
if (!Number.isInteger(port) || port < 0 || port > 65_535) {
  console.error(`--port=${values.port} is not a port`)
  process.exit(1)
}

try {
  const { address, certificate, spki } = await startOperator({ ...values, port })
  console.log(JSON.stringify({ address, certificate, spki }))
  console.error(`Operator at ${address}\n  shop: ${address}/portal/\n  control page: ${address}/control/`)
} catch (error) {
  if (!isTaken(error)) throw error
  const { pem, path, spki } = await machineCertificate(values.folder)
  if (!(await hasCertificate(port, pem))) {
    console.error(`Port ${port} is taken by another program`)
    process.exit(1)
  }
  console.log(JSON.stringify({ address: `https://localhost:${port}`, certificate: path, spki }))
  console.error(`Port ${port} is taken: using the operator that runs there`)
  void takeOver(pem)
}

/** Waits until the operator that has the port ends, and then starts the services in its place. */
async function takeOver(pem: string): Promise<void> {
  for (;;) {
    await sleep(300)
    if (await hasCertificate(port, pem)) continue
    try {
      await startOperator({ ...values, port })
      return
    } catch (error) {
      // Another program has taken the port first.
      if (!isTaken(error)) throw error
    }
  }
}

// If another program has started this one, it holds the other end of the pipe. When it is killed, the pipe closes, and
// this program ends as well.
if (process.stdin instanceof Socket && !process.stdin.isTTY)
  process.stdin.resume().once('close', () => process.exit())

/** Whether an operator of this machine answers at the port: nobody else has its key. */
function hasCertificate(port: number, pem: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ host: 'localhost', port, ca: pem, timeout: 2000 })
    const end = (answer: boolean) => () => {
      socket.destroy()
      resolve(answer)
    }
    socket.once('secureConnect', end(true)).once('error', end(false)).once('timeout', end(false))
  })
}
