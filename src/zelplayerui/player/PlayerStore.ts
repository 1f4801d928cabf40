import { PlayerState, TextKind } from '../enumerations'
import type { AdClip, SubtitleStyle, TrackInfo } from '../types'
import { Observable } from './Observable'
import { readSaved, save } from './saved-values'

const STYLE_KEY = 'customCaptionStyle'
const VOLUME_KEY = 'zelplayerui/lastVolume'

/** What the film does, as the engine tells it, and the host's switches for seeking. */
export class PlayerStore extends Observable {
  muted = false
  /** Keep volume and subtitle style in the browser. */
  storeVolume = true
  storeSubtitleStyle = true

  displayDebug = false
  canGoToPip = false

  canSeek = true
  /** Tells the user why he cannot seek. */
  disabledSeekTooltip: string | undefined = undefined
  /** The picture follows the seek bar while it is dragged. */
  canSeekPreview = false
  pauseOnDragging = true

  isPlayingAds = false
  currentAdClip: AdClip | undefined = undefined

  /** The self-test of 3D audio has passed on this machine. */
  isBinauralAvailable = false
  isBinauralOn = false

  audioTracks: readonly TrackInfo[] = []
  textTracks: readonly TrackInfo[] = []
  textEnabled = false

  private time = NaN
  private length = Infinity
  private state: PlayerState = PlayerState.STOPPED
  private level = 1
  private subtitleStyle: SubtitleStyle = {}

  /** Seconds; not a number before the film begins. */
  get currentTime(): number {
    return this.time
  }

  set currentTime(time: number) {
    if (typeof time === 'number') this.time = time
  }

  /** Seconds; infinite until it is known. */
  get duration(): number {
    return this.length
  }

  set duration(duration: number) {
    if (typeof duration === 'number') this.length = duration
  }

  /** The host allows it, and the length of the film is known. */
  get isSeekable(): boolean {
    return this.canSeek && Number.isFinite(this.length) && this.length > 0
  }

  get playerState(): PlayerState {
    return this.state
  }

  set playerState(state: PlayerState) {
    if (Object.values(PlayerState).includes(state)) this.state = state
  }

  /** 0 to 1. */
  get volume(): number {
    return this.level
  }

  set volume(level: number) {
    if (!isLevel(level)) return
    this.level = level
    if (this.storeVolume) save(VOLUME_KEY, level)
  }

  loadVolume(): void {
    if (this.storeVolume) this.volume = readSaved(VOLUME_KEY) as number
  }

  get style(): SubtitleStyle {
    return this.subtitleStyle
  }

  /** Changes some parts of the style; one that is given as undefined becomes the stream's own again. */
  changeStyle(changes: SubtitleStyle): void {
    this.subtitleStyle = { ...this.subtitleStyle, ...changes }
    this.saveStyle()
  }

  resetStyle(): void {
    this.subtitleStyle = {}
    this.saveStyle()
  }

  loadCustomStyle(): void {
    const saved = this.storeSubtitleStyle ? readSaved(STYLE_KEY) : undefined
    this.subtitleStyle = saved && typeof saved === 'object' ? saved : {}
  }

  get canChangeLanguages(): boolean {
    return this.textTracks.length > 0 || this.audioTracks.length > 1
  }

  get currentAudioTrack(): TrackInfo | undefined {
    return this.audioTracks.find(({ selected }) => selected)
  }

  get currentTextTrack(): TrackInfo | undefined {
    return this.textTracks.find(({ selected }) => selected)
  }

  /** For the deaf and hard of hearing: such subtitles keep their own colours, which tell who speaks. */
  get isHohSubtitle(): boolean {
    return this.currentTextTrack?.kind === TextKind.Captions
  }

  /** Leaves the values saved in the browser alone, and keeps the state of 3D audio. */
  reset(): void {
    const { isBinauralAvailable, isBinauralOn } = this
    Object.assign(this, new PlayerStore(), { isBinauralAvailable, isBinauralOn })
  }

  private saveStyle(): void {
    if (this.storeSubtitleStyle) save(STYLE_KEY, this.subtitleStyle)
  }
}

export const isLevel = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= 1
