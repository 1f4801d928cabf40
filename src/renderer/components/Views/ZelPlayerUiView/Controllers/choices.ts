/** The user's choices for a film: taken up at its start, and kept with it as they change. */
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import type { GlobalParameters, SessionParameters } from '@/renderer/model/parameters/ParametersStore'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import {
  Colors,
  MediaType,
  SubtitleFonts,
  SubtitleSize,
  type AudioKind,
  type SubtitleStyle,
  type TrackInfo,
} from '@/zelplayerui'
import type { Player } from '../player'

/** Only logs a failure: the player follows the choice even if it can't be saved. */
function keep(saving: Promise<void>): void {
  saving.catch((error: unknown) => log.warn('A choice was not kept: ', error))
}

export class AudioTrackController {
  constructor(
    private readonly player: Player,
    private readonly video: Video,
    private readonly store: WindowStore,
    private readonly prefs: GlobalParameters,
  ) {}

  initialize(): void {
    const preferred = this.prefs.audio.originalVersion ? 'eng' : 'fre'
    this.player.setDefaultAudioLanguage(this.video.playParameters.audioSettings.lang ?? preferred)
  }

  /** Sets the default, too: after a renewed licence the film is loaded again and keeps this language. */
  onAudioChanged({ lang, kind }: TrackInfo): void {
    this.player.setDefaultAudioLanguage(lang, kind as AudioKind)
    const { id } = this.video
    keep(this.store.dispatch('Contents/setAudioSettings', { id, audioSettings: { lang } }))
    bus.$emit(Events.PLAYER_LANGUAGE_CHANGE, lang)
  }
}

/** Saved in place of a track's index when the user has switched subtitles off. */
const NONE = -1

export class TextTrackController {
  private tracks: TrackInfo[] = []
  private isShown = false

  constructor(
    private readonly player: Player,
    private readonly video: Video,
    private readonly store: WindowStore,
    private readonly prefs: GlobalParameters,
  ) {}

  initialize(): void {
    this.player.setDefaultTextLanguage('fre')
  }

  /** Called after each load of the film. */
  applySubtitlesConfig(): void {
    this.tracks = this.player.getTracksForType(MediaType.Text)
    if (this.tracks.length === 0) return
    const chosen = this.current.playParameters.subtitlesCurrentIndex
    const track = chosen === undefined ? undefined : this.tracks[chosen]
    if (track) this.player.selectTrack(track)
    this.isShown = track !== undefined || (chosen !== NONE && this.prefs.subtitles.enabled)
    this.player.enableText(this.isShown)
  }

  onSubtitleChanged({ id, index, lang, kind }: TrackInfo): void {
    const same = this.tracks.filter((track) => track.id === id)
    const track = same.find((each) => each.index === index) ?? same[0]
    if (!track) return
    this.save(this.tracks.indexOf(track))
    const event = this.isShown ? Events.PLAYER_SUBTITLE_CHANGE : Events.PLAYER_SUBTITLE_SHOW
    bus.$emit(event, kind === 'descriptions' ? `${lang}-hoh` : lang)
    this.isShown = true
  }

  onSubtitleDisabled(): void {
    this.save(NONE)
    bus.$emit(Events.PLAYER_SUBTITLE_HIDE)
    this.isShown = false
  }

  private save(subtitlesCurrentIndex: number): void {
    keep(this.store.dispatch('Contents/setSubtitlesIndex', { id: this.video.id, subtitlesCurrentIndex }))
  }

  private get current(): Video {
    return this.store.getters['Contents/getVideoFromId'](this.video.id) ?? this.video
  }
}

/** The colours that the player offers for text; its others are for the background. */
const FONT_COLORS = [
  ...[Colors.BLACK, Colors.WHITE, Colors.BLUE, Colors.YELLOW],
  ...[Colors.LIGHT_GREEN, Colors.PINK, Colors.PURPLE],
]

export class TextStyleController {
  constructor(
    private readonly player: Player,
    private readonly video: Video,
    private readonly store: WindowStore,
  ) {}

  initialize(): void {
    const saved = this.video.playParameters
    const style: SubtitleStyle = {
      font: known(Object.values(SubtitleFonts), saved.subtitlesCurrentFontName),
      fontSize: known(Object.values(SubtitleSize), saved.subtitlesCurrentFontSize),
      fontColor: known(FONT_COLORS, saved.subtitlesCurrentFontColor),
      backgroundColor: saved.subtitlesCurrentBackgroundColor || undefined,
    }
    try {
      this.player.setSubtitleStyle(style)
    } catch (error) {
      // An earlier version could save a text colour that is unreadable on its background: the player refuses it.
      log.warn('The subtitles keep their own style: ', error)
      this.player.setSubtitleStyle({})
    }
  }

  onSubtitleFontChanged(value: string | undefined): void {
    const change = { id: this.video.id, subtitlesCurrentFontName: value }
    keep(this.store.dispatch('Contents/setSubtitlesFontName', change))
    bus.$emit(Events.PLAYER_SUBTITLES_FONT_CHANGED, value as string)
  }

  onSubtitleFontSizeChanged(value: string): void {
    const change = { id: this.video.id, subtitlesCurrentFontSize: value }
    keep(this.store.dispatch('Contents/setSubtitlesFontSize', change))
    bus.$emit(Events.PLAYER_SUBTITLES_FONT_SIZE_CHANGED, value)
  }

  onSubtitleFontColorChanged(value: string | undefined): void {
    const change = { id: this.video.id, subtitlesCurrentFontColor: value }
    keep(this.store.dispatch('Contents/setSubtitlesFontColor', change))
    bus.$emit(Events.PLAYER_SUBTITLES_FONT_COLOR_CHANGED, value as string)
  }

  onSubtitleBackgroundColorChanged(value: string | undefined): void {
    const change = { id: this.video.id, subtitlesCurrentBackgroundColor: value }
    keep(this.store.dispatch('Contents/setSubtitlesBackgroundColor', change))
    bus.$emit(Events.PLAYER_SUBTITLES_BACKGROUND_COLOR_CHANGED, value as string)
  }

  onSubtitleDefaultStyle(): void {
    keep(this.store.dispatch('Contents/setSubtitlesDefaultStyle', { id: this.video.id }))
    bus.$emit(Events.PLAYER_SUBTITLES_DEFAULT)
  }
}

/** The saved value as `values` spells it; nothing for a value that only an earlier version knew. */
function known<Value extends string>(values: Value[], saved: string | undefined): Value | undefined {
  return values.find((value) => value.toLowerCase() === saved?.toLowerCase())
}

/** The volume holds for all films until the application ends. */
export class VolumeController {
  constructor(
    private readonly player: Player,
    private readonly store: WindowStore,
    private readonly session: SessionParameters,
  ) {}

  initialize(): void {
    this.player.setVolume(this.session.lastPlayerVolume)
  }

  onVolumeChanged(level: number): void {
    this.store.commit('Parameters/setLastPlayerVolume', level)
    bus.$emit(Events.PLAYER_VOLUME_CHANGED, level)
  }

  onUserVolumeMute(muted: boolean): void {
    bus.$emit(Events.PLAYER_MUTED, muted)
  }
}
