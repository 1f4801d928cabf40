import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'

/** Milliseconds. */
const TIME_LIMIT = 10_000
/** Bytes; the largest known ones, with tables of a whole company's networks, have some hundred thousand. */
const SIZE_LIMIT = 1024 * 1024

/** Gives the text of a proxy auto-config script. */
export async function loadProxyScript(address: string): Promise<string> {
  if (address.startsWith('file:')) return readFile(fileURLToPath(address), 'utf8')
  // Loaded only here, so that the application's start does not wait for these modules.
  const [{ Agent, interceptors, request }, { systemTrust }] = await Promise.all([
    import('undici'),
    import('@/system-trust'),
  ])
  const agent = new Agent({ connect: { secureContext: systemTrust() } })
  try {
    const { statusCode, body } = await request(address, {
      dispatcher: agent.compose(interceptors.redirect({ maxRedirections: 5 })),
      signal: AbortSignal.timeout(TIME_LIMIT),
    })
    if (statusCode !== 200) throw new Error(`The server answers with status ${statusCode}`)
    const blocks: Buffer[] = []
    let size = 0
    for await (const block of body as AsyncIterable<Buffer>) {
      size += block.length
      if (size > SIZE_LIMIT) throw new Error('It is too long')
      blocks.push(block)
    }
    return Buffer.concat(blocks).toString()
  } finally {
    await agent.destroy()
  }
}
