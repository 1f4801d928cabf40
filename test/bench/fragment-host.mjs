/** Serves fragments from memory, as fast as the machine can: `node fragment-host.mjs <bytes>`. */
import cluster from 'node:cluster'
import { createServer } from 'node:http'

const size = Number(process.argv[2])
const PROCESSES = 3

if (cluster.isPrimary) {
  let ready = 0
  cluster.on('listening', (_worker, { port }) => ++ready === PROCESSES && process.send(port))
  for (let i = 0; i < PROCESSES; i++) cluster.fork()
  process.on('disconnect', () => process.exit())
} else {
  const body = Buffer.alloc(size, 'fragment ')
  createServer((_request, response) => response.writeHead(200, { 'content-length': size }).end(body)).listen(
    0,
    '127.0.0.1',
  )
}
