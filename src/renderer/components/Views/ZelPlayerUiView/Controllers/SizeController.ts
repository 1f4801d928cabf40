import { callShell } from '@/renderer/business/remote/RemoteService'
import { log } from '@/renderer/utils/log'
import type { Player } from '../player'
import { fitWindow, type Size } from '../window-fit'

/** The main window's minimum size while no film plays. */
const MINIMUM: Size = { width: 680, height: 320 }

/** Gives the window the film's proportions when it first plays, and its own size back afterwards. */
export class SizeController {
  private video: HTMLVideoElement | null = null
  /** The window's own size, if the film has changed it. */
  private earlier?: Size
  /** The film did not start in full screen, so the window leaves full screen at its end. */
  private beganInWindow = false
  private fitted = Promise.resolve()
  private readonly onPlaying = () => void (this.fitted = this.fit().catch(report))

  constructor(private readonly player: Player) {}

  initialize(): void {
    this.video = this.player.getVideoElement()
    this.video?.addEventListener('playing', this.onPlaying, { once: true })
  }

  destroy(): void {
    this.video?.removeEventListener('playing', this.onPlaying)
    // Waits for `fit`, which can still be running when the user leaves the film.
    void this.fitted.then(() => this.restoreSize()).catch(report)
  }

  private async fit(): Promise<void> {
    if (!this.video) return
    const { videoWidth: width, videoHeight: height } = this.video
    const titleBar = document.querySelector('.mac-title-bar')?.clientHeight ?? 0
    const [isFullScreen, isMaximized, bounds, content] = await Promise.all([
      callShell('window.isFullScreen'),
      callShell('window.isMaximized'),
      callShell('window.getBounds'),
      callShell('window.getContentSize'),
    ])
    this.beganInWindow = !isFullScreen
    if (isMaximized || isFullScreen || !width) return
    this.earlier = { width: bounds.width, height: bounds.height }
    const menuBar = menuBarHeight()
    const workArea = { width: screen.availWidth, height: screen.availHeight - menuBar }
    const fit = fitWindow({ width, height }, content.width, workArea, titleBar)
    await callShell('window.setSizeForKeeps', false)
    const command = fit.isClamped ? 'window.setSize' : 'window.setContentSize'
    await callShell(command, fit.width, fit.height + menuBar)
    await callShell('window.setMinimumSize', fit.minimum.width, fit.minimum.height + menuBar)
  }

  /** Sets the size last: a window takes none below its current minimum, and none while it is maximised. */
  private async restoreSize(): Promise<void> {
    await callShell('window.setMinimumSize', MINIMUM.width, MINIMUM.height)
    if (this.beganInWindow && (await callShell('window.isFullScreen'))) {
      await callShell('window.setFullScreen', false)
    }
    if (!this.earlier) return
    if (await callShell('window.isMaximized')) await callShell('window.unmaximize')
    await callShell('window.setSize', this.earlier.width, this.earlier.height)
    await callShell('window.setSizeForKeeps', true)
  }
}

/** Where the shell draws the menu bar in the page, the bar takes its height from the film. Elsewhere 0. */
function menuBarHeight(): number {
  const style = getComputedStyle(document.documentElement)
  return parseFloat(style.getPropertyValue('--shell-menu-bar-height')) || 0
}

function report(error: unknown): void {
  log.warn('The window keeps its size: ', error)
}
