/**
 * Asks a proxy auto-config script. Such a script can come from anybody in the network, so it runs in a page of its own
 * in the browser's sandbox, which has nothing of the user's and reaches nothing but the system's name service.
 */
import { createSocket } from 'node:dgram'
import { lookup } from 'node:dns/promises'
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Browser } from '../browser/Browser'
import type { DevTools } from '../browser/devtools'
import { NAME_SERVICE, type ProxySetup } from '../protocol'

/** Milliseconds, with all names that the script wants to know. */
const TIME_LIMIT = 10_000

export interface ProxyScript {
  text: string
  /** The shell's script for pages, which defines the functions that the proxy script may call. */
  functions: string
}

/** Gives the script's answer: "DIRECT", or a list such as "PROXY host:port; DIRECT". */
export async function runProxyScript(
  browser: Browser,
  { text, functions }: ProxyScript,
  target: URL,
): Promise<string> {
  const { page, close } = await browser.openApart()
  try {
    page.on('Fetch.requestPaused', ({ requestId, request }) => {
      // Answering fails when the page has gone.
      answerName(page, requestId, request.url).catch(() => undefined)
    })
    await page.send('Fetch.enable', {})
    // A page that was there before could still send its first requests past `answerName`.
    await page.send('Page.navigate', { url: `${NAME_SERVICE}localhost` })
    const setup: ProxySetup = { world: 'proxy', ownAddress: await ownAddress() }
    // The proxy script gets neither the path nor the query of a request, which can hold secrets.
    const question = `FindProxyForURL(${JSON.stringify(`${target.origin}/`)}, ${JSON.stringify(target.hostname)})`
    const answer = page.send('Runtime.evaluate', {
      expression: `{ const shellSetup = ${JSON.stringify(setup)};\n${functions}\n}
        (() => {\n${text}\n;return String(${question}) })()`,
      returnByValue: true,
    })
    const { result, exceptionDetails } = await Promise.race([answer, timeOut()])
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return String(result.value)
  } finally {
    await close()
  }
}

async function timeOut(): Promise<never> {
  await sleep(TIME_LIMIT, undefined, { ref: false })
  throw new Error('It gives no answer')
}

/** Answers the page's request for a host's address. All its other requests fail. */
async function answerName(page: DevTools, requestId: string, url: string): Promise<void> {
  if (!url.startsWith(NAME_SERVICE)) {
    await page.send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' })
    return
  }
  const name = decodeURIComponent(url.slice(NAME_SERVICE.length))
  const found = await lookup(name, 4).catch(() => undefined)
  await page.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: 200,
    responseHeaders: [{ name: 'content-type', value: 'text/html' }],
    body: Buffer.from(found?.address ?? '').toString('base64'),
  })
}

/** This machine's address in its network. Connecting a UDP socket makes the system choose it, and sends nothing. */
async function ownAddress(): Promise<string> {
  const socket = createSocket('udp4')
  try {
    socket.connect(53, '192.0.2.1')
    await once(socket, 'connect')
    return socket.address().address
  } catch {
    return '127.0.0.1'
  } finally {
    socket.close()
  }
}
