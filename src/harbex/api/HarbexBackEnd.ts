/*
 * Receives the requests of the windows, runs the method that each one names and sends back a reply
 * or an error record. The constructor wires the controllers together, starts the fragment server
 * and cleans up after earlier runs before it listens for requests. Replies and subscription pushes
 * leave through the same `send`, which cuts long results into pieces. The methods get this object
 * as their `Engine` and reach the controllers through it.
 */
import { setImmediate as others } from 'node:timers/promises'
import { appSettings } from '../appSettings'
import { DownloadsController } from '../controllers/DownloadsController'
import { ManifestController } from '../controllers/ManifestController'
import { OfflineContentServer } from '../controllers/OfflineContentServer'
import { OfflineController } from '../controllers/OfflineController'
import type { Push } from '../controllers/Subscriber'
import { SubscribersController } from '../controllers/SubscribersController'
import type { HttpClient, Platform } from '../platform'
import { ManifestReader } from '../reader/ManifestReader'
import { SnowflakeId } from '../SnowflakeId'
import { PieceWriter } from '../transfer/PieceWriter'
import { removeLeftovers } from '../storage/files'
import { jsonPieces } from '../storage/json-pieces'
import { withoutQueries } from '../without-queries'
import type { Call, Engine } from './downloads/Engine'
import {
  HARBEX_BACK_END,
  HARBEX_FRONT_END,
  type Reply,
  type ResultPiece,
  type SubscriberPush,
} from './messages'
import { findMethod, type Method } from './methods'
import { toErrorRecord, toPlain } from './plain'

/** The engine's half in the main process: owns the downloads, and answers the windows. */
export class HarbexBackEnd implements Engine {
  readonly http: HttpClient
  readonly manifestController: ManifestController
  readonly offlineController: OfflineController
  readonly downloadsController: DownloadsController
  readonly subscribersController = new SubscribersController()
  private readonly server: OfflineContentServer
  /**
   * Kept as a promise because a constructor cannot wait; `getOfflinePath` awaits it, and
   * `undefined` means that the server got no port.
   */
  private readonly offlinePort: Promise<number | undefined>

  constructor(private readonly platform: Platform) {
    this.http = platform.http
    this.manifestController = new ManifestController(new ManifestReader(platform.startReader))
    this.offlineController = new OfflineController(this.manifestController)
    this.downloadsController = new DownloadsController(this.manifestController, this.offlineController, {
      http: platform.http,
      writeTo: new PieceWriter(platform.startWriter).writeTo,
    })
    this.server = new OfflineContentServer(
      this.offlineController,
      this.downloadsController.fragments,
      platform,
    )
    this.offlinePort = this.server.serveOfflineContent()
    // Runs in the background: `clearUp` starts only once the leftovers are gone, and a failure of
    // either is logged without stopping the engine.
    removeLeftovers()
      .then(() => this.downloadsController.clearUp())
      .catch((failure: unknown) => console.error('ERROR', failure))
    platform.onRequest(HARBEX_BACK_END, (senderId, message) => void this.answer(senderId, message))
  }

  /** Ends the fragment server. Downloads go on until the process ends; the next process can resume them. */
  stop(): void {
    this.server.stop()
  }

  readonly getOfflinePath = async (id: string): Promise<string> => {
    const port = await this.offlinePort
    // No port was free: any address would lead the player to another program.
    if (port === undefined) throw new Error('The fragment server does not run')
    const { offlineDomain, downloadsName } = appSettings.getSettings()
    // Each part is encoded by itself, so an id cannot add a path level: "a/b" becomes "a%2Fb".
    const path = [downloadsName, id].map(encodeURIComponent).join('/')
    return `${offlineDomain}:${port}/${path}/`
  }

  /**
   * An arrow function in a field keeps its `this` when it is handed on by itself as a `Push`.
   */
  readonly processSubscriber: Push = (subscriberId, error, result, windowId, isFinished) => {
    void this.send(windowId, subscriberId, {
      subscriberId,
      status: error ? 'ERROR' : 'OK',
      err: error ? toPlain(error) : null,
      result: result as SubscriberPush['result'],
      ...(isFinished && { subscriberFinished: true }),
    })
    // The push above already holds all it needs, so the subscription can be dropped without
    // waiting for the sending to end.
    if (isFinished) this.subscribersController.removeSubscription(subscriberId)
  }

  private async answer(senderId: number, message: unknown): Promise<void> {
    const { promiseId, method: name, windowId, args } = readRequest(message)
    const method = findMethod(name)
    const reply = method
      ? { promiseId, ...(await this.call(method, name, senderId, args)), manifestId: args[0] }
      : { promiseId, status: 'ERROR' as const, error: `Provided method '${name}' doesn't exists` }
    if (!method) console.error('ERROR', reply.error)
    // A page could name another window in `windowId`, which would then get the reply.
    if (windowId === senderId) await this.send(windowId, promiseId, reply)
  }

  private async call(
    method: Method,
    name: string,
    windowId: number,
    args: unknown[],
  ): Promise<Pick<Reply, 'status' | 'result' | 'subscribersId' | 'error'>> {
    // Made anew for each request: a method that subscribes leaves its `subscribersId` here, and
    // the reply picks it up after the method has ended.
    const call: Call = { windowId }
    try {
      const result = await method(this, call, ...args)
      return { status: 'OK', result, ...(call.subscribersId && { subscribersId: call.subscribersId }) }
    } catch (failure) {
      // The same `errorId` goes to the window and into the log, so that a reported error can be
      // found there.
      const error = { ...toErrorRecord(failure), errorId: SnowflakeId.getUUID() }
      // Only the first argument is logged: the others can hold a licence's headers, or a whole manifest.
      const record = JSON.stringify({
        errorId: error.errorId,
        methodName: name,
        args: args.slice(0, 1),
        err: error,
      })
      // The first argument can be an address, and the error can quote one; their queries must not
      // reach the log.
      console.error(new Date(), 'Error occurred', withoutQueries(record))
      return { status: 'ERROR', error }
    }
  }

  /** Sends a long result in pieces ahead of its message: as a whole it would block the process. */
  private async send(windowId: number, id: string, message: Reply | SubscriberPush): Promise<void> {
    try {
      const window = this.platform.windows().find((each) => each.id === windowId)
      // When the window has closed meanwhile, `window` is undefined and the message is dropped
      // without an error.
      const post = (each: Reply | SubscriberPush | ResultPiece) => window?.send(HARBEX_FRONT_END, each)
      const pieces = jsonPieces(message.result)
      // Two pieces are drawn to learn whether the result is long. With a single piece the message
      // goes out whole; with A, B, C and D the window gets AB, C, D and then the message without
      // its result.
      const [first, second] = [pieces.next(), pieces.next()]
      if (second.done) return post(message)
      post({ resultOf: id, piece: `${first.value}${second.value}` })
      for (const piece of pieces) {
        // Lets other pending work of the process run between two pieces.
        await others()
        post({ resultOf: id, piece })
      }
      // Goes last, so that every piece has been posted before the message that completes the
      // result.
      post({ ...message, result: undefined })
    } catch (failure) {
      console.error('internal error ocurred', failure)
    }
  }
}

interface ReceivedRequest {
  promiseId: string
  method: string
  /**
   * Stays unconverted for the strict comparison in `answer`: the text "3" does not match the
   * sender 3, and no reply is sent.
   */
  windowId: unknown
  args: unknown[]
}

function readRequest(message: unknown): ReceivedRequest {
  // An absent message is read as an empty object; its `windowId` matches no sender, so nobody is
  // answered.
  const { promiseId, method, windowId, args } = (message ?? {}) as Record<string, unknown>
  return { promiseId: String(promiseId), method: String(method), windowId, args: readArguments(args) }
}

/** The arguments up to the first missing position: JSON leaves out those that it cannot carry. */
function readArguments(text: unknown): unknown[] {
  try {
    // `Object` turns a parsed null or number into an object without positions, which gives no
    // arguments.
    const byPosition = Object(JSON.parse(String(text))) as Record<string, unknown>
    const args: unknown[] = []
    // {"0":"film","2":5} gives only "film", since position 1 is missing, while a null at position
    // 1 would be kept as an argument.
    while (Object.hasOwn(byPosition, String(args.length))) args.push(byPosition[args.length])
    return args
  } catch {
    // Text that is not JSON counts as no arguments, and the method itself has to refuse the call.
    return []
  }
}
