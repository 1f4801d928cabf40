/** A bad line to a host on this machine. */
import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

/** Milliseconds between two portions. */
const TICK = 10

export async function startBadLine(origin: string, { bytesPerSecond }: { bytesPerSecond: number }) {
  const connections = new Set<{ near: Socket; far: Socket }>()
  let isGone = false

  const server = createServer((near) => {
    const far = connect(Number(new URL(origin).port), '127.0.0.1')
    const connection = { near, far }
    connections.add(connection)
    for (const socket of [near, far]) {
      // With a "readable" listener the socket is read only by the timer below, as fast as the line is.
      socket.on('readable', () => undefined)
      socket.on('error', () => undefined)
      socket.on('close', () => {
        connections.delete(connection)
        near.destroy()
        far.destroy()
      })
    }
  })

  let credit = 0
  const timer = setInterval(() => {
    credit = Math.min(credit + (bytesPerSecond * TICK) / 1000, bytesPerSecond / 10)
    if (isGone) return
    for (const { near, far } of connections) {
      far.write((near.read() as Buffer | null) ?? '')
      // Reads nothing, but notices that the host has hung up.
      far.read(0)
    }
    // What one end does not read stays behind at the other, and leaves the line to the rest.
    const waiting = [...connections].filter(
      ({ near, far }) => far.readableLength > 0 && near.writableLength === 0,
    )
    for (const [i, connection] of waiting.entries()) {
      const { near, far } = connection
      const share = Math.min(Math.floor(credit / (waiting.length - i)), far.readableLength)
      credit -= share
      if (share > 0) near.write(far.read(share))
      // The others come first next time.
      connections.delete(connection)
      connections.add(connection)
    }
  }, TICK)

  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Every connection breaks. */
    cut: () => connections.forEach(({ near }) => near.resetAndDestroy()),
    /** On every connection nothing comes any more, and neither side hears why. */
    forget: () => connections.clear(),
    /** Nothing gets through, on new connections neither. */
    vanish: () => void (isGone = true),
    comeBack: () => void (isGone = false),
    stop() {
      clearInterval(timer)
      connections.forEach(({ near }) => near.destroy())
      server.close()
    },
  }
}
