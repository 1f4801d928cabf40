import type { FileHandle } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import path from 'node:path'
import { finished } from 'node:stream/promises'
import send from 'send'
import { inFolder, reach, withFile } from '@/in-folder'
import { exists } from '../storage/files'
import { toStoredPath } from '../stored-path'
import type {
  Answer,
  DownloadPlace,
  Question,
  QuestionName,
  Questions,
  ServerMessage,
} from './content-messages'

interface Place extends Pick<DownloadPlace, 'folder' | 'status' | 'manifest'> {
  /** Manifest and fragments. Whatever else is in the download's own folder can be private. */
  files: Set<string>
}

/**
 * Serves the files of downloads. Of a download that is not finished, a missing file is fetched first: the answer waits
 * for it as long as it takes.
 */
export class ContentRoute {
  private readonly places = new Map<string, Place>()
  private readonly waiting = new Map<string, (answer: Answer) => void>()
  private questions = 0

  constructor(
    private readonly routeName: string,
    private readonly pageOrigin: string,
    private readonly tell: (message: ServerMessage) => void,
  ) {}

  /** Takes an answer of the back end. */
  receive(answer: Answer): void {
    this.waiting.get(answer.requestId)?.(answer)
    this.waiting.delete(answer.requestId)
  }

  async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader('access-control-allow-origin', this.pageOrigin)
    response.setHeader('access-control-expose-headers', 'content-length, content-range, accept-ranges')
    // The browser needs no copy in its cache: the files are on this disk.
    response.setHeader('cache-control', 'no-store')
    // Whatever a host gave for a fragment, no browser shall run it as a page.
    response.setHeader('content-security-policy', "default-src 'none'; sandbox")
    response.setHeader('x-content-type-options', 'nosniff')
    // DNS rebinding: a foreign site whose name leads to this address would be of the same origin.
    if (!/^(127\.0\.0\.1|localhost)(:\d+)?$/.test(request.headers.host ?? '')) return end(response, 403)
    if (request.method === 'OPTIONS') return allowPage(response)
    if (request.method !== 'GET' && request.method !== 'HEAD') return end(response, 405)

    const target = parseTarget(request.url ?? '', this.routeName)
    if (!target) return end(response, 404)
    const isKnown = this.places.has(target.id)
    const place = await this.placeOf(target.id)
    if (!place) return end(response, 404, 'Cannot find manifest')

    const folder = path.resolve(place.folder, target.id)
    const file = path.resolve(folder, toStoredPath(target.file))
    // Unfinished files have hidden names, too.
    const isHidden = path
      .relative(folder, file)
      .split(path.sep)
      .some((name) => name.startsWith('.'))
    if (isHidden || !file.startsWith(folder + path.sep)) return end(response, 403)

    const isFilm = place.files.has(path.relative(folder, file))
    if (!isFilm || !(await this.isThere(target.id, file, place, response))) {
      this.places.delete(target.id)
      // The download may have been moved since the back end told its place.
      return isKnown && !response.destroyed ? this.serve(request, response) : end(response, 404)
    }
    const isManifest = file === path.join(folder, place.manifest)
    const sending = isManifest
      ? this.sendManifest(response, target.id)
      : sendFile(request, response, folder, file)
    await sending.catch(() => {
      this.places.delete(target.id)
      end(response, 404)
    })
  }

  /** Not the file beside the fragments, which others may have changed: it could lead the player anywhere. */
  private async sendManifest(response: ServerResponse, id: string): Promise<void> {
    const text = await this.question('get_manifest', { manifest: id })
    response.setHeader('content-type', 'application/xml')
    response.setHeader('content-length', Buffer.byteLength(text))
    response.end(text)
  }

  private async placeOf(id: string): Promise<Place | undefined> {
    const known = this.places.get(id)
    if (known) return known
    const told = await this.question('get_info', { manifest: id }).catch(() => undefined)
    if (!told) return undefined
    const { fragments, ...place } = told
    const files = new Set([place.manifest, ...fragments])
    this.places.set(id, { ...place, files })
    return this.places.get(id)
  }

  private async isThere(
    id: string,
    file: string,
    { status }: Place,
    response: ServerResponse,
  ): Promise<boolean> {
    if (status === 'FINISHED') return exists(file)
    try {
      const cmd = (await exists(file)) ? 'is_downloading' : 'perform_seek'
      await this.question(cmd, { manifest: id, file }, response)
      return true
    } catch {
      // The file may have arrived since `exists` looked for it.
      return exists(file)
    }
  }

  private question<Name extends QuestionName>(
    cmd: Name,
    args: Questions[Name]['args'],
    response?: ServerResponse,
  ): Promise<Questions[Name]['result']> {
    const requestId = `${++this.questions}-${Date.now()}`
    return new Promise((resolve, reject) => {
      this.waiting.set(requestId, (answer) => {
        if ('error' in answer) reject(new Error(answer.error))
        else resolve(answer.result as Questions[Name]['result'])
      })
      this.tell({ cmd, requestId, args } as Question)
      const withdraw = () => this.waiting.has(requestId) && this.tell({ cmd: 'withdraw', requestId })
      if (response?.destroyed) withdraw()
      else response?.once('close', withdraw)
    })
  }
}

/** Rejects when the file is missing or behind a link, through which any user of this machine could read other files. */
function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  folder: string,
  file: string,
): Promise<void> {
  const answer = async (fd: FileHandle) => {
    const stats = await fd.stat()
    // `send` takes only the content type from the name. Size and content are those of the open file.
    const options: object = { cacheControl: false, fd }
    const sending = send(request, encodeURIComponent(path.basename(file)), options)
    sending.sendFile = (name) => sending.send(name, stats)
    sending.on('error', ({ status = 500 }: { status?: number }) => end(response, status)).pipe(response)
    await finished(response).catch(() => undefined)
  }
  return reach(inFolder, folder, file, (place) => withFile(place, answer))
}

/** "/movies/<id>/<path of the file>", both decoded. */
function parseTarget(url: string, routeName: string): { id: string; file: string } | undefined {
  const [, route, id, ...file] = (url.split('?')[0] ?? '').split('/')
  if (!id || file.length === 0) return undefined
  try {
    if (decodeURIComponent(route ?? '') !== routeName) return undefined
    return { id: decodeURIComponent(id), file: decodeURIComponent(file.join('/')) }
  } catch {
    return undefined
  }
}

function allowPage(response: ServerResponse): void {
  response.setHeader('access-control-allow-methods', 'GET, HEAD')
  response.setHeader('access-control-allow-headers', 'range, cache-control')
  response.setHeader('access-control-allow-private-network', 'true')
  end(response, 204)
}

function end(response: ServerResponse, status: number, text = ''): void {
  if (response.headersSent) return void response.destroy()
  response.statusCode = status
  response.end(text)
}
