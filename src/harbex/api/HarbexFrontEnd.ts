import { WIDEVINE } from '../constants'
import type { DownloadStatsRecord } from '../controllers/DownloadStats'
import type { ManifestObject } from '../parser/records'
import type { DownloadInfo } from '../storage/records'
import { getError, translationErrors } from '../translation'
import {
  HARBEX_BACK_END,
  HARBEX_FRONT_END,
  type BackEndOperations,
  type OperationName,
  type Reply,
  type Request,
  type ResultPiece,
  type SessionRecord,
  type SubscriberPush,
  type UnloadNotice,
} from './messages'

/** What the engine needs of the page that it runs in. */
export interface PagePort {
  /** The page's own window, the only one that gets the replies. */
  readonly windowId: number | undefined
  send(channel: string, message: Request | UnloadNotice): void
  on(channel: string, listener: (message: unknown) => void): void
  /** Just before the page is left. */
  onUnload(listener: () => void): void
}

/** Creates and removes persistent licence sessions, which live in the page's decryption module. */
export interface Persistent {
  createPersistentSession(config: PersistentConfig): Promise<SessionRecord>
  removePersistentSession(session: SessionRecord): Promise<unknown>
}

export interface PersistentConfig {
  serverURL: string
  httpRequestHeaders: Record<string, string>
  /** Base64. Taken from the download's manifest when absent. */
  pssh?: string
  serverCertificate?: Uint8Array
  licenseRequest?: (...args: never[]) => unknown
  licenseResponse?: (...args: never[]) => unknown
}

type Callback<Result> = (error: unknown, result: Result) => void

/** A subscriber of this page, with the downloads that it still follows. */
interface LocalSubscriber {
  manifestIds: string[]
  callback: Callback<never> | undefined
  /** The ids of those that end together: the last message of one is the last of all. */
  subscription: string[]
}

interface PendingCall {
  resolve(reply: Reply): void
  reject(error: Reply['error']): void
}

type Operation<Name extends OperationName> = (
  ...args: Parameters<BackEndOperations[Name]>
) => Promise<ReturnType<BackEndOperations[Name]>>

const NO_PLUGIN = 'No persistent plugin initialized'

let frontEnd: HarbexFrontEnd | undefined

/** The page's front end. Only the first call makes one. */
export function init(page: PagePort, persistent?: Persistent): HarbexFrontEnd {
  frontEnd ??= new HarbexFrontEnd(page, persistent)
  return frontEnd
}

/** The engine's half in a window: every operation is a request to the main process. */
export class HarbexFrontEnd {
  private readonly calls = new Map<string, PendingCall>()
  private readonly subscribers = new Map<string, LocalSubscriber>()
  /** The JSON of long results, as far as received, by `promiseId` or `subscriberId`. */
  private readonly pieces = new Map<string, string>()
  private counter = 0

  constructor(
    private readonly page: PagePort,
    private readonly persistent?: Persistent,
  ) {
    page.on(HARBEX_FRONT_END, (message) => this.receive(message as Reply | SubscriberPush | ResultPiece))
    page.onUnload(() => {
      const args = JSON.stringify([[...this.subscribers.keys()]])
      page.send(HARBEX_BACK_END, { method: 'removeSubscribers', args })
    })
  }

  readonly downloads = {
    create: this.operation('create'),
    getFolderInfo: this.operation('getFolderInfo'),
    getList: this.operation('getList'),
    getListWithInfo: this.operation('getListWithInfo'),
    getOfflineLink: this.operation('getOfflineLink'),
    info: this.operation('info'),
    isIntact: this.operation('isIntact'),
    moveDownloadFolder: this.operation('moveDownloadFolder'),
    resume: this.operation('resume'),
    saveData: this.operation('saveData'),
    savePersistent: this.operation('savePersistent'),
    start: this.operation('start'),
    updateDownloadFolder: this.operation('updateDownloadFolder'),

    /** Obtains a persistent licence and saves its session with the download. `forced` replaces an existing session. */
    createPersistent: async (
      manifestId: string,
      config: PersistentConfig,
      forced = false,
    ): Promise<SessionRecord> => {
      // `config` is not sent to the back end: its headers are secret.
      await this.call('createPersistent', manifestId)
      return this.createSession(manifestId, config, forced)
    },

    remove: async (manifestId: string): Promise<unknown> => {
      const info = await this.call('remove', manifestId)
      const outcome = await this.removeSession(info)
      this.forget([manifestId])
      return outcome
    },

    removeAll: async (): Promise<unknown[] | undefined> => {
      const infos = await this.call('removeAll')
      const licensed = this.persistent ? infos.filter((info) => info.persistent) : []
      const outcomes = await Promise.all(licensed.map((info) => this.removeSession(info)))
      this.subscribers.clear()
      return licensed.length > 0 ? outcomes : undefined
    },

    removeAllUnfinished: async (): Promise<string[]> => {
      const ids = await this.call('removeAllUnfinished')
      this.forget(ids)
      return ids
    },

    removePersistent: async (manifestId: string): Promise<unknown> => {
      const info = await this.call('removePersistent', manifestId)
      if (!this.persistent) throw NO_PLUGIN
      return this.removeSession(info)
    },

    stop: async (manifestId: string): Promise<void> => {
      await this.call('stop', manifestId)
      this.forget([manifestId])
    },

    stopAll: async (): Promise<string[]> => {
      const ids = await this.call('stopAll')
      this.subscribers.clear()
      return ids
    },

    /** Calls `onProgress` every `interval` milliseconds, and `onFinish` once, when no download runs any more. */
    subscribe: async <Ids extends string | string[]>(
      manifestIds: Ids,
      interval: number,
      onProgress?: Callback<Ids extends string ? DownloadStatsRecord : DownloadStatsRecord[]>,
      onFinish?: Callback<Ids extends string ? DownloadInfo : DownloadInfo[]>,
    ) => {
      const { result, subscribersId = [] } = await this.request('subscribe', [manifestIds, interval])
      for (const [i, callback] of [onProgress, onFinish].entries()) {
        const id = subscribersId[i]
        if (!id) continue
        const subscriber = { manifestIds: [manifestIds].flat(), callback, subscription: subscribersId }
        this.subscribers.set(id, subscriber)
      }
      return result as ReturnType<BackEndOperations['subscribe']>
    },

    unsubscribe: async (manifestIds: string | string[]): Promise<void> => {
      await this.call('unsubscribe', manifestIds)
      this.forget([manifestIds].flat())
    },
  }

  private operation<Name extends OperationName>(name: Name): Operation<Name> {
    return (...args) => this.call(name, ...args)
  }

  private async call<Name extends OperationName>(
    name: Name,
    ...args: Parameters<BackEndOperations[Name]>
  ): Promise<ReturnType<BackEndOperations[Name]>> {
    return (await this.request(name, args)).result as ReturnType<BackEndOperations[Name]>
  }

  private request(name: OperationName, args: unknown[]): Promise<Reply> {
    const promiseId = `${++this.counter}-${Date.now()}`
    return new Promise((resolve, reject) => {
      this.calls.set(promiseId, { resolve, reject })
      try {
        this.page.send(HARBEX_BACK_END, {
          promiseId,
          method: `downloads.${name}`,
          windowId: this.page.windowId,
          args: JSON.stringify({ ...args }),
        })
      } catch (failure) {
        console.error(failure)
        this.calls.delete(promiseId)
        reject(failure)
      }
    })
  }

  private receive(message: Reply | SubscriberPush | ResultPiece): void {
    if ('piece' in message) {
      const { resultOf, piece } = message
      this.pieces.set(resultOf, (this.pieces.get(resultOf) ?? '') + piece)
    } else if ('promiseId' in message) {
      const reply = this.complete(message, message.promiseId)
      const call = this.calls.get(reply.promiseId)
      this.calls.delete(reply.promiseId)
      if (reply.status === 'OK') call?.resolve(reply)
      else call?.reject(reply.error)
    } else {
      const { err, result, subscriberFinished } = this.complete(message, message.subscriberId)
      const subscriber = this.subscribers.get(message.subscriberId)
      if (!subscriber) return
      subscriber.callback?.(err, result as never)
      if (subscriberFinished) for (const id of subscriber.subscription) this.subscribers.delete(id)
    }
  }

  /** Adds the result that was sent in pieces ahead of the message. */
  private complete<Message extends Reply | SubscriberPush>(message: Message, id: string): Message {
    const text = this.pieces.get(id)
    this.pieces.delete(id)
    return text === undefined ? message : { ...message, result: JSON.parse(text) as Message['result'] }
  }

  /** A subscription to several downloads lasts until none of them is left. */
  private forget(manifestIds: readonly string[]): void {
    for (const [id, subscriber] of this.subscribers) {
      subscriber.manifestIds = subscriber.manifestIds.filter((each) => !manifestIds.includes(each))
      if (subscriber.manifestIds.length === 0) this.subscribers.delete(id)
    }
  }

  private async createSession(
    manifestId: string,
    config: PersistentConfig,
    forced: boolean,
  ): Promise<SessionRecord> {
    if (!this.persistent) throw NO_PLUGIN
    const info = await this.call('info', manifestId)
    if (!info) throw getError(translationErrors.manifests.NOT_FOUND, manifestId)
    if (info.persistent && !forced) {
      throw `persistent session already exists:${JSON.stringify(info.persistent)}`
    }
    const pssh = config.pssh ?? widevinePsshOf(info.manifestInfo, info.manifest.video)
    const session = await this.persistent.createPersistentSession({ ...config, ...(pssh && { pssh }) })
    await this.call('savePersistent', manifestId, session)
    // The new licence is saved: a failure to remove the old one must not hide that.
    await this.removeSession(info).catch(() => undefined)
    return session
  }

  private async removeSession(info: DownloadInfo | undefined): Promise<unknown> {
    if (!info?.persistent) return undefined
    return this.persistent?.removePersistentSession(info.persistent as SessionRecord)
  }
}

/** The `pssh` box of the chosen video representation, or of the first one before a choice is made. */
export function widevinePsshOf(
  { protections: { video } }: ManifestObject,
  ids?: readonly (string | number)[],
): string | undefined {
  const chosen = ids?.map(String)
  const representation = chosen ? video.find(({ id }) => id !== undefined && chosen.includes(id)) : video[0]
  return representation?.protections.find(({ schemeIdUri }) => schemeIdUri === WIDEVINE)?.cencPSSH
}
