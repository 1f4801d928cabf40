/** The fragment server's process. Its parent says where to listen, and it ends with its parent. */
import { createServer } from 'node:http'
import type { Answer, ServerMessage, ServerStart } from './content-messages'
import { ContentRoute } from './contentRoute'

/** Ignores failures: when the parent has gone, this process ends, too. */
const tell = (message: ServerMessage) =>
  process.connected && process.send?.(message, undefined, undefined, () => undefined)

tell({ cmd: 'log', log: 'Starting HTTP server' })

process.once('message', (message) => {
  const { port, routeName, pageOrigin } = message as ServerStart
  const route = new ContentRoute(routeName, pageOrigin, tell)
  process.on('message', (answer) => route.receive(answer as Answer))
  const server = createServer((request, response) => void route.serve(request, response))
  server.on('error', (error) => {
    tell({ cmd: 'log', log: error.message })
    process.exitCode = 1
    process.disconnect()
  })
  server.listen(port, '127.0.0.1', () => tell({ cmd: 'listening_port', port }))
})

process.on('disconnect', () => process.exit())
