import { spawn, type ChildProcess } from 'node:child_process'
import type { SystemKind } from '../../types'
import { Emitter } from '@/emitter'
import { powerShell, withNative } from './power-shell'

const CHECK_MS = 5000
/** Milliseconds by which a timer is late when the machine has slept. */
const SLEPT_MS = 20_000

/**
 * Emits `suspend` before the machine sleeps and `resume` after it, or both after it where the system announces nothing.
 */
export class PowerNotices extends Emitter<{ suspend: []; resume: [] }> {
  private monitor: ChildProcess | undefined
  private timer: NodeJS.Timeout | undefined
  private isSuspended = false

  watch(system: SystemKind): void {
    if (this.timer) return
    let last = Date.now()
    this.timer = setInterval(() => {
      // Started with the first check, so that it does not slow down the application's start.
      if (system === 'linux' && !this.monitor) this.watchLogind()
      const slept = Date.now() - last > CHECK_MS + SLEPT_MS
      last = Date.now()
      if (!slept) return
      this.set(true)
      this.set(false)
    }, CHECK_MS).unref()
  }

  stop(): void {
    clearInterval(this.timer)
    this.monitor?.stdin?.end()
  }

  private watchLogind(): void {
    const filter = "type='signal',interface='org.freedesktop.login1.Manager',member='PrepareForSleep'"
    // `dbus-monitor` alone would outlive a killed application: `read` ends when the pipe closes, and `kill` follows.
    const script = 'dbus-monitor --system "$0" & read -r _; kill $!'
    const monitor = spawn('sh', ['-c', script, filter], { stdio: ['pipe', 'pipe', 'ignore'] })
    monitor.on('error', () => undefined)
    monitor.stdin.on('error', () => undefined)
    monitor.stdout.on('data', (chunk: Buffer) => {
      const text = chunk.toString()
      if (text.includes('boolean true')) this.set(true)
      if (text.includes('boolean false')) this.set(false)
    })
    this.monitor = monitor
  }

  private set(suspended: boolean): void {
    if (suspended === this.isSuspended) return
    this.isSuspended = suspended
    this.emit(suspended ? 'suspend' : 'resume')
  }
}

export type BlockerKind = 'prevent-app-suspension' | 'prevent-display-sleep'

/** On Windows: ES_CONTINUOUS and ES_SYSTEM_REQUIRED, for the display with ES_DISPLAY_REQUIRED. */
const executionState: Record<BlockerKind, number> = {
  'prevent-app-suspension': 0x8000_0001,
  'prevent-display-sleep': 0x8000_0003,
}

/** Keeps the machine awake by a helper of the system, which ends by itself when this process does. */
export class PowerBlockers {
  private next = 1
  private readonly helpers = new Map<number, ChildProcess>()

  constructor(
    private readonly system: SystemKind,
    private readonly name: string,
    private readonly onFailure: (error: Error) => void,
  ) {}

  start(kind: BlockerKind): number {
    const id = this.next++
    const stdin = this.system === 'win32' ? 'ignore' : 'pipe'
    const helper = spawn(...this.command(kind), { stdio: [stdin, 'ignore', 'ignore'], windowsHide: true })
    helper.on('error', this.onFailure)
    helper.on('exit', (status) => {
      if (this.isStarted(id)) this.onFailure(new Error(`${helper.spawnfile} ended with ${status}`))
    })
    // The helper may have ended just before `stop` closes its input.
    helper.stdin?.on('error', () => undefined)
    this.helpers.set(id, helper)
    return id
  }

  stop(id: number): void {
    const helper = this.helpers.get(id)
    this.helpers.delete(id)
    if (helper?.stdin) helper.stdin.end()
    else helper?.kill()
  }

  isStarted(id: number): boolean {
    return this.helpers.has(id)
  }

  stopAll(): void {
    for (const id of [...this.helpers.keys()]) this.stop(id)
  }

  /**
   * The helper keeps the machine awake as long as `cat` runs, which ends when the pipe to it closes. On Windows the
   * helper ends with this process.
   */
  private command(kind: BlockerKind): [program: string, args: string[]] {
    const isForDisplay = kind === 'prevent-display-sleep'
    switch (this.system) {
      case 'darwin':
        return ['caffeinate', [isForDisplay ? '-d' : '-i', 'cat']]
      case 'linux':
        return [
          'systemd-inhibit',
          [
            `--what=${isForDisplay ? 'idle:sleep' : 'sleep'}`,
            `--who=${this.name}`,
            '--why=Lecture',
            '--mode=block',
            'cat',
          ],
        ]
      case 'win32':
        // The state lasts as long as the thread that has set it, so the script waits for the end of this process.
        return powerShell(
          withNative('kernel32', 'uint SetThreadExecutionState(uint state)') +
            `[void]$native::SetThreadExecutionState(${executionState[kind]}); Wait-Process -Id ${process.pid}`,
        )
    }
  }
}
