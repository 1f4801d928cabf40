import { spawn } from 'node:child_process'
import { join } from 'node:path'
import type { AppNotices, PathName, ShellApp, SystemKind, Unsubscribe } from '../types'
import { BROWSER, OWN_DECRYPTION, usesOwnDecryption } from './browser/switches'
import { hiddenConsole } from './system/hidden-console'
import { registerLinkScheme } from './system/link-scheme'
import { Emitter } from '@/emitter'
import { standardPaths, videosFolder } from './system/paths'
import { lockInstance, type InstanceLock } from './system/single-instance'
import { ICON } from './window/site'

export interface ApplicationOptions {
  system: SystemKind
  /** From the package manifest. */
  name: string
  version: string
  argv: string[]
  environment: NodeJS.ProcessEnv
  /** The folder of the built application. */
  folder: string
  /** The path of the browser's program. */
  browser: string | undefined
  /** Ends the process, once nothing is left that the shell has started. */
  exit: (status: number) => void
  /** Starts the application again once it has ended. Without this function the application starts itself anew. */
  relaunch?: () => Promise<void>
}

export interface Lifecycle {
  start(): Promise<unknown>
  closeWindows(): Promise<void>
  /** Ends everything that the shell has started. */
  end(): Promise<void>
}

export class ChromiumApp extends Emitter<AppNotices> implements ShellApp {
  readonly name: string
  readonly version: string
  readonly argv: readonly string[]
  /** Schemes whose links come to this application. */
  readonly schemes = new Set<string>()
  private readonly paths: Partial<Record<PathName, string>> & ReturnType<typeof standardPaths>
  private lock: InstanceLock | undefined
  isEnding = false
  /** Arguments of further starts that arrived before anybody listened to `second-start`. */
  private earlyStarts: string[][] = []

  constructor(
    private readonly options: ApplicationOptions,
    private readonly lifecycle: Lifecycle,
  ) {
    super()
    this.name = options.name
    this.version = options.version
    this.argv = options.argv
    this.paths = standardPaths(options.system, options.environment, options.name, options.folder)
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit())
  }

  override on<Name extends keyof AppNotices>(
    name: Name,
    listener: (...args: AppNotices[Name]) => void,
  ): Unsubscribe {
    const off = super.on(name, listener)
    if (name === 'second-start') {
      for (const argv of this.earlyStarts.splice(0)) setImmediate(() => this.emit('second-start', argv))
    }
    return off
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    this.lock ??= await lockInstance(this.paths.userData, this.argv, (argv) => {
      if (this.isEnding) return false
      if (this.hasListeners('second-start')) this.emit('second-start', argv)
      else this.earlyStarts.push(argv)
      return true
    })
    return this.lock !== undefined
  }

  async whenReady(): Promise<void> {
    try {
      await this.lifecycle.start()
    } catch (error) {
      // Even when the caller handles the error, a start without windows must not end with status 0.
      process.exitCode = 1
      throw error
    }
  }

  quit(): void {
    if (this.isEnding) return
    this.isEnding = true
    void this.lifecycle
      .closeWindows()
      .then(() => this.emit('will-quit'))
      .finally(() => this.end(0))
  }

  exit(status: number): void {
    this.isEnding = true
    void this.end(status)
  }

  relaunch(): void {
    this.isEnding = true
    void this.end(0, this.options.relaunch ?? (async () => this.startAgain()))
  }

  private startAgain(): void {
    const { system, environment } = this.options
    const command = [process.execPath, ...process.execArgv, ...process.argv.slice(1)]
    const [program = '', ...start] = [...hiddenConsole(system, environment), ...command]
    spawn(program, start, { stdio: 'inherit', detached: true, env: environment }).unref()
  }

  private async end(status: number, last?: () => Promise<void>): Promise<void> {
    try {
      await this.lifecycle.end()
    } finally {
      this.lock?.release()
      await last?.()
      this.options.exit(status)
    }
  }

  getPath(name: PathName): string {
    const { paths, options } = this
    // Looked up on first use, since Windows needs a program for that.
    return (paths[name] ??= videosFolder(options.system, options.environment, paths.home))
  }

  setPath(name: 'userData' | 'videos', path: string): void {
    this.paths[name] = path
  }

  async setAsDefaultProtocolClient(scheme: string): Promise<boolean> {
    this.schemes.add(scheme.toLowerCase())
    const { system, name, environment, folder, browser, argv } = this.options
    return registerLinkScheme(scheme, {
      system,
      name,
      environment,
      home: this.paths.home,
      userData: this.paths.userData,
      icon: join(folder, ICON),
      // The system runs this command without the variables and arguments of the present start.
      command: [
        process.execPath,
        ...process.execArgv,
        process.argv[1] ?? '',
        ...(browser ? [BROWSER + browser] : []),
        ...(usesOwnDecryption(argv) ? [OWN_DECRYPTION] : []),
        '--',
      ],
    })
  }

  setUserModelId(): void {
    // Nothing to do: the windows belong to the browser's process, which has an identifier of its own.
  }

  /** Delivers a link that a page has opened, as the system delivers those of other applications. */
  deliverLink(address: string): void {
    const { protocol } = new URL(address)
    if (!this.schemes.has(protocol.slice(0, -1))) {
      // Without the rest of the address, which can be secret.
      this.emit('failure', 'A page has opened a link that is not for this application:', protocol)
      return
    }
    if (this.options.system === 'darwin') this.emit('open-url', { preventDefault() {} }, address)
    else this.emit('second-start', [address])
  }
}
