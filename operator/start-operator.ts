import type { AddressInfo, Socket } from 'node:net'
import { once } from 'node:events'
import { join } from 'node:path'
import { accounts } from './accounts/accounts'
import { identityService } from './accounts/identity-service'
import { Sessions } from './accounts/sessions'
import { signOnPage } from './accounts/sign-on-page'
import { tokenService } from './accounts/token-service'
import { Tokens } from './accounts/tokens'
import { renewRentals } from './catalogue/orders'
import { machineCertificate } from './certificate/machine-certificate'
import { controlService } from './control/control-service'
import { Scenarios } from './control/scenarios'
import { Faults } from './http/faults'
import { Journal } from './http/journal'
import { createService } from './http/server'
import { Memory } from './memory'
import type { Operator } from './operator'
import { contentService } from './platform/content-service'
import { images } from './platform/images'
import { playbackService } from './platform/playback-service'
import { help } from './portal/help'
import { shop } from './portal/shop'
import { reports } from './reports'
import { updateFeed } from './update-feed'

export interface RunningOperator {
  address: string
  /** Certificate file and the hash of its key: see `MachineCertificate`. */
  certificate: string
  spki: string
  close(): Promise<void>
}

/** Starts the services on the loopback address; port 0 takes any free one. */
export async function startOperator(options: {
  port: number
  /** Of the links by which the application learns that a customer has signed on. */
  scheme?: string
  /** Holds the certificate that all operators share, and the memory of the operator on this port. */
  folder: string
  /** Begins with nothing remembered and remembers nothing. */
  fresh?: boolean
}): Promise<RunningOperator> {
  const certificate = await machineCertificate(options.folder)
  const memory = new Memory(options.fresh ? undefined : join(options.folder, `operator-${options.port}.json`))
  renewRentals(memory, accounts)

  let address = ''
  const scenarios = new Scenarios()
  const tokens = new Tokens(memory)
  const sessions = new Sessions(memory, scenarios)
  const { scheme = 'ciravel' } = options
  const operator: Operator = { memory, scenarios, sessions, tokens, scheme, address: () => address }
  const faults = new Faults()
  const journal = new Journal()

  const server = createService(
    { key: certificate.pem, cert: certificate.pem },
    {
      faults,
      journal,
      controlRoutes: controlService(operator, faults, journal),
      routes: [
        ...signOnPage(operator),
        ...identityService(operator),
        ...tokenService(operator),
        ...contentService(operator),
        ...playbackService(operator),
        ...images(),
        ...reports(operator),
        ...updateFeed(operator),
        ...shop(),
        ...help(),
      ],
      announce: (path): Record<string, string> => {
        const { maintenance } = scenarios.now
        return maintenance && /^\/(cadmo|playback)\//.test(path)
          ? { X_VOD_MAINTENANCE_CODE: maintenance }
          : {}
      },
      inspect: (call) =>
        tokens.occursIn(call.address.href) || tokens.occursIn(call.body.toString())
          ? ['a platform token stands in the address or the body']
          : [],
    },
    () => address,
  )
  const connections = new Set<Socket>()
  server.on('connection', (socket: Socket) => {
    connections.add(socket)
    socket.once('close', () => connections.delete(socket))
  })
  // Only programs of this machine reach the services and their control address.
  server.listen(options.port, '127.0.0.1')
  await once(server, 'listening')
  address = `https://localhost:${(server.address() as AddressInfo).port}`

  return {
    address,
    certificate: certificate.path,
    spki: certificate.spki,
    close: async () => {
      const closed = once(server, 'close')
      server.close()
      // `closeAllConnections()` would leave out the connections that are still in their TLS handshake, and `close`
      // would wait for them.
      for (const socket of connections) socket.destroy()
      await closed
    },
  }
}
