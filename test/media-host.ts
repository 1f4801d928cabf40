/** Serves the operator's sample films and licences to the tests that run in a page. */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import { setTimeout as delay } from 'node:timers/promises'
import type { TestProject } from 'vitest/node'
import { answerLicence, answerMedia, serviceCertificate, type LicencePolicy } from '../operator/media'

declare module 'vitest' {
  export interface ProvidedContext {
    /**
     * `/media/<title>/manifest.mpd`; `/certificate`; `/licence?policy=<JSON of a LicencePolicy>` answers the
     * decryption module's messages. The films also lie below `/media-lacking/<text>/`, where every path with the text
     * is missing, and below `/media-held/<name>/` and `/media-refused/<name>/`: before `/release/<name>` was asked for,
     * their fragments get no answer, or are missing.
     */
    mediaHost: string
  }
}

export default async function serveMedia({ provide }: TestProject): Promise<() => Promise<void>> {
  const released = new Set<string>()
  const server = createServer(async (request, response) => {
    const address = new URL(request.url!, 'http://localhost')
    const answer = (status: number, contentType: string, body: Uint8Array) =>
      response
        .writeHead(status, { 'Content-Type': contentType, 'Access-Control-Allow-Origin': '*' })
        .end(body)

    const [, place = '', ...path] = address.pathname.split('/')
    const condition = place.startsWith('media-') ? path.shift()! : ''
    if (request.method === 'OPTIONS') {
      response
        .writeHead(204, { 'Access-Control-Allow-Origin': '*', 'Access-Control-Allow-Headers': '*' })
        .end()
    } else if (place === 'release') {
      released.add(path[0]!)
      answer(200, 'text/plain', new Uint8Array())
    } else if (place === 'certificate') {
      answer(200, 'application/octet-stream', serviceCertificate)
    } else if (place === 'licence') {
      const policy = JSON.parse(address.searchParams.get('policy')!) as LicencePolicy
      const licence = answerLicence(await buffer(request), policy)
      answer(licence.status, licence.contentType, licence.body)
    } else {
      const [title = '', ...parts] = path
      const file = parts.join('/')
      const isUnreleased = () => file.endsWith('.m4s') && !released.has(condition)
      while (place === 'media-held' && isUnreleased() && !response.destroyed) await delay(20)
      const isLacking =
        (place === 'media-lacking' && file.includes(condition)) ||
        (place === 'media-refused' && isUnreleased())
      const found = isLacking ? null : await answerMedia(title, file)
      if (found) answer(200, found.contentType, found.body)
      else answer(404, 'text/plain', Buffer.from('Not found'))
    }
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  provide('mediaHost', `http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  return async () => {
    server.closeAllConnections()
    server.close()
    await once(server, 'close')
  }
}
