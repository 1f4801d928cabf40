import type { ChildProcess } from 'node:child_process'
import { createServer } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { appSettings } from '../appSettings'
import type { Answer, DownloadPlace, Question, ServerMessage, ServerStart } from '../server/content-messages'
import type { Platform } from '../platform'
import { fragmentsOf } from '../storage/film-folder'
import type { FragmentScheduler } from './FragmentScheduler'
import type { OfflineController } from './OfflineController'

/** Milliseconds before a server that has ended is started again: less than the player needs to give up. */
const RESTART_PAUSE = 200

/** Keeps the fragment server running, and answers what it asks about downloads. */
export class OfflineContentServer {
  private childProcess: ChildProcess | undefined
  private isStopped = false
  /** What the player waits for, by the ids of the server's questions. */
  private readonly questions = new Map<string, AbortController>()

  constructor(
    private readonly offline: OfflineController,
    private readonly fragments: FragmentScheduler,
    private readonly platform: Pick<Platform, 'startServer' | 'pageOrigin'>,
  ) {}

  /** Starts the server on the first free port. Resolves with the port once the server listens, or with nothing. */
  async serveOfflineContent(): Promise<number | undefined> {
    const { offlineContentPortStart, maxOfflineContentPortRange } = appSettings.getSettings()
    for (let port = offlineContentPortStart; port <= maxOfflineContentPortRange; port++) {
      if (!(await isFree(port))) continue
      if (this.isStopped) return undefined
      console.log('Port found:', port)
      // Another program may have taken the port meanwhile.
      if (!(await this.start(port))) continue
      console.log('Offline content served on port:', port)
      return port
    }
    console.error('No free port for offline content')
    return undefined
  }

  stop(): void {
    this.isStopped = true
    this.childProcess?.kill('SIGTERM')
  }

  /** Resolves with true once the server listens, with false when it ends before. */
  private start(port: number): Promise<boolean> {
    const child = this.platform.startServer()
    this.childProcess = child
    const start: ServerStart = {
      cmd: 'init',
      routeName: appSettings.getSettings().downloadsName,
      port,
      pageOrigin: this.platform.pageOrigin,
    }
    let listens = false
    return new Promise((resolve) => {
      child.on('error', (error) => {
        console.error('ERROR', error)
        resolve(false)
      })
      child.on('exit', (code, signal) => {
        if (signal) console.log('Child process closed with signal:', signal)
        else console.log('Child process closed with code:', code)
        resolve(false)
        this.questions.forEach((question) => question.abort())
        if (listens) void this.restart(port)
      })
      child.on('message', (message) => {
        const received = message as ServerMessage
        if (received.cmd === 'log') {
          console.log(received.log)
        } else if (received.cmd === 'listening_port') {
          listens = true
          resolve(true)
        } else if (received.cmd === 'withdraw') {
          this.questions.get(received.requestId)?.abort()
        } else {
          void this.answer(received).then((answer) => child.connected && child.send(answer))
        }
      })
      child.send(start)
    })
  }

  /** On the same port, which the pages know. Without the server every film would pass for missing. */
  private async restart(port: number, pause = RESTART_PAUSE): Promise<void> {
    await wait(pause, undefined, { ref: false })
    // Another program may have taken the port, and keep it for long.
    if (!this.isStopped && !(await this.start(port))) await this.restart(port, pause * 2)
  }

  private async answer(question: Question): Promise<Answer> {
    const { requestId } = question
    const withdrawal = new AbortController()
    this.questions.set(requestId, withdrawal)
    try {
      return { requestId, status: 'OK', result: await this.resolve(question, withdrawal.signal) }
    } catch (failure) {
      return { requestId, error: failure instanceof Error ? failure.message : 'failed' }
    } finally {
      this.questions.delete(requestId)
    }
  }

  private async resolve(
    { cmd, args }: Question,
    signal: AbortSignal,
  ): Promise<DownloadPlace | string | undefined> {
    switch (cmd) {
      case 'get_info': {
        const known = await this.offline.getPlayable(args.manifest)
        if (!known) throw new Error('unknown download')
        const { folder, status, name: manifest } = known
        return { folder, status, manifest, fragments: fragmentsOf(args.manifest, known) }
      }
      case 'get_manifest':
        return this.offline.getLocalManifest(args.manifest)
      case 'is_downloading': {
        const item = this.fragments.getDownloading(args.manifest, args.file)
        if (item) await this.fragments.waitForDownload(item, signal)
        return
      }
      case 'perform_seek':
        await this.fragments.performSeek(args.manifest, args.file, signal)
    }
  }
}

function isFree(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', () => resolve(false))
    probe.listen(port, '127.0.0.1', () => probe.close(() => resolve(true)))
  })
}
