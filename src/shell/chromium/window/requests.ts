/** Answers, changes or refuses requests of a window's page. Requests that match no pattern are not held up. */
import type { Protocol } from 'devtools-protocol'
import { redirectOf } from '../browser/redirects'
import { APP_ORIGIN, SYNC_PATH, type Answer, type SyncRequest } from '../protocol'
import type { HeaderRules } from './HeaderRules'
import type { PageSession } from './PageSession'
import { answerFromFolder } from './site'

type Paused = Protocol.Fetch.RequestPausedEvent

export interface RequestOwner {
  /** The folder of the built application. */
  folder: string
  rules: HeaderRules
  /** Whether a document may take the place of the page. */
  mayNavigate(address: string): boolean
  /** A redirect to an address that belongs to another application. */
  onExternalLink(address: string): void
  answerSync(request: SyncRequest): Promise<Answer>
}

export async function handleRequests(page: PageSession, owner: RequestOwner): Promise<void> {
  const { devTools } = page
  devTools.on('Fetch.requestPaused', (paused) => {
    handle(page, owner, paused).catch((error: unknown) => {
      // The request must not wait for ever. `Fetch.failRequest` fails only when the page has withdrawn the request.
      devTools.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' }).then(
        () => page.emit('failure', 'A request of the page was given up:', error),
        () => undefined,
      )
    })
  })
  const watch = () =>
    devTools.send('Fetch.enable', {
      patterns: [
        { urlPattern: `${APP_ORIGIN}/*` },
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' },
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Response' },
        ...owner.rules.patterns(),
      ],
    })
  owner.rules.onChange(devTools, () => {
    watch().catch((error: unknown) => page.emit('failure', 'Headers are not rewritten as asked:', error))
  })
  await watch()
}

async function handle(page: PageSession, owner: RequestOwner, paused: Paused): Promise<void> {
  const { devTools } = page
  const { requestId, request, frameId } = paused
  const isResponse = paused.responseStatusCode !== undefined || paused.responseErrorReason !== undefined
  const isPage = paused.resourceType === 'Document' && page.isMainFrame(frameId)
  const refuse = () => devTools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })

  if (isResponse) {
    const external = isPage && externalRedirect(paused)
    if (external) {
      await refuse()
      return owner.onExternalLink(external)
    }
    const responseHeaders = owner.rules.forAnswer(paused, page.origin)
    await devTools.send(
      'Fetch.continueResponse',
      responseHeaders
        ? { requestId, responseHeaders, responseCode: paused.responseStatusCode ?? 200 }
        : { requestId },
    )
    return
  }

  if (isPage && !paused.redirectedRequestId && !owner.mayNavigate(request.url)) {
    await refuse()
    return
  }

  if (new URL(request.url).origin !== APP_ORIGIN) {
    const allowing = owner.rules.allowing(paused, page.origin)
    if (allowing) {
      await devTools.send('Fetch.fulfillRequest', { requestId, responseCode: 204, responseHeaders: allowing })
      return
    }
    // With these headers any other page could pass for the operator's portal, and act in the user's name.
    const isOwn = page.origin === APP_ORIGIN || (isPage && page.isNew)
    const headers = isOwn ? owner.rules.forRequest(paused) : undefined
    await devTools.send('Fetch.continueRequest', headers ? { requestId, headers } : { requestId })
    return
  }

  const answer =
    new URL(request.url).pathname === SYNC_PATH
      ? await answerSync(page, owner, paused)
      : await answerFromFolder(owner.folder, request.url)
  await devTools.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: answer.status,
    responseHeaders: answer.headers,
    body: answer.body.toString('base64'),
  })
}

async function answerSync(page: PageSession, owner: RequestOwner, { request, frameId }: Paused) {
  if (!page.mayUseShell(frameId) || request.method !== 'POST' || !request.postData) {
    return { status: 403, headers: [], body: Buffer.alloc(0) }
  }
  const question = JSON.parse(request.postData) as SyncRequest
  await page.caughtUp(question.after)
  const answer = await owner.answerSync(question)
  const headers = [{ name: 'content-type', value: 'application/json' }]
  return { status: 200, headers, body: Buffer.from(JSON.stringify(answer)) }
}

function externalRedirect(paused: Paused): string | undefined {
  const target = redirectOf(paused)
  const isExternal = target && !['http:', 'https:', 'data:', 'blob:', 'about:'].includes(target.protocol)
  return isExternal ? target.href : undefined
}
