/// <reference types="chromecast-caf-sender" />
import { Emitter } from '@/emitter'
import type { ReceiverMedia } from '../on-request/cast/receiver-media'

/** An enumeration whose values are its names, so that the player cannot use the framework's texts instead. */
const names = new Proxy({}, { get: (_, name) => name })

/** A part of the cast framework that sends events. */
class Source {
  private readonly events = new Emitter<Record<string, [event: object]>>()
  readonly addEventListener = this.events.on.bind(this.events)
  readonly removeEventListener = this.events.off.bind(this.events)
  readonly emit = this.events.emit.bind(this.events)
}

/** A class whose `new` returns `instance`. */
const classOf = (instance: object) =>
  function () {
    return instance
  }

/**
 * A television and the cast framework that reaches it, as much of both as the player uses. `tell` is what somebody does
 * with the remote control.
 */
export class Television {
  /** What the player has asked for, in turn. */
  readonly asked: unknown[][] = []
  /** What the television reports of every film that it plays. */
  film: Partial<ReceiverMedia> = { duration: 100 }
  /** It refuses every film. */
  isBroken = false

  private state = 'NOT_CONNECTED'
  private media: { media: ReceiverMedia; activeTrackIds: number[] } | null = null
  private readonly messages = new Emitter<Record<string, [namespace: string, message: string]>>()

  /** The state of the television, as the framework shows it. */
  readonly screen = {
    currentTime: 0,
    volumeLevel: 1,
    isPaused: false,
    isMuted: false,
    isPlayingBreak: false,
    isMediaLoaded: false,
    playerState: 'IDLE',
    mediaInfo: undefined as ReceiverMedia | undefined,
  }
  private readonly remote = Object.assign(new Source(), {
    playOrPause: () => this.tell({ isPaused: !this.screen.isPaused }),
    muteOrUnmute: () => this.tell({ isMuted: !this.screen.isMuted }),
    setVolumeLevel: () => this.tell({ volumeLevel: this.screen.volumeLevel }),
    seek: () => {
      this.asked.push(['seek', this.screen.currentTime])
      this.moveTo(this.screen.currentTime)
    },
  })
  private readonly session = Object.assign(new Source(), {
    addMessageListener: this.messages.on.bind(this.messages),
    removeMessageListener: this.messages.off.bind(this.messages),
    loadMedia: async ({ media, ...request }: chrome.cast.media.LoadRequest) => {
      this.asked.push(['load', { ...media }, request])
      if (this.isBroken) throw 'load_failed'
      this.play({ ...media, ...this.film })
    },
    getMediaSession: () =>
      this.media && {
        ...this.media,
        stop: (_: object, done: () => void) => {
          this.play(undefined)
          done()
        },
        editTracksInfo: ({ activeTrackIds }: { activeTrackIds: number[] }, done: () => void) => {
          this.asked.push(['tracks', activeTrackIds])
          this.media!.activeTrackIds = activeTrackIds
          done()
        },
      },
  })
  private readonly context = Object.assign(new Source(), {
    setOptions: (options: object) => this.asked.push(['options', options]),
    getCastState: () => this.state,
    getCurrentSession: () => (this.state === 'CONNECTED' ? this.session : null),
  })

  /** The page has loaded the framework. */
  announce(): void {
    const framework = {
      CastContext: { getInstance: () => this.context },
      RemotePlayer: classOf(this.screen),
      RemotePlayerController: classOf(this.remote),
      CastContextEventType: names,
      RemotePlayerEventType: names,
      SessionEventType: names,
      SessionState: names,
    }
    class Request {
      constructor(readonly media: object) {}
    }
    const media = {
      DEFAULT_MEDIA_RECEIVER_APP_ID: 'its own',
      MediaInfo: class {
        constructor(
          readonly contentId: string,
          readonly contentType: string,
        ) {}
      },
      LoadRequest: Request,
      StopRequest: Request,
      EditTracksInfoRequest: class {
        constructor(readonly activeTrackIds: number[]) {}
      },
      TrackType: names,
      StreamType: names,
      PlayerState: names,
    }
    const chrome = { ...window.chrome, cast: { media, AutoJoinPolicy: names } }
    Object.assign(window, { cast: { framework }, chrome })
    window.__onGCastApiAvailable(true)
  }

  /** The user connects to the television, or leaves it. */
  connect(state: 'NOT_CONNECTED' | 'CONNECTING' | 'CONNECTED' = 'CONNECTED'): void {
    this.state = state
    this.context.emit('CAST_STATE_CHANGED', { castState: state })
    if (state !== 'NOT_CONNECTED') return
    this.media = null
    this.context.emit('SESSION_STATE_CHANGED', { sessionState: 'SESSION_ENDED' })
  }

  tell(changes: Partial<Television['screen']>): void {
    Object.assign(this.screen, changes)
    for (const [field, value] of Object.entries(changes)) this.remote.emit('ANY_CHANGE', { field, value })
  }

  /** The film has come to this second. */
  moveTo(currentTime: number): void {
    this.screen.currentTime = currentTime
    this.remote.emit('CURRENT_TIME_CHANGED', {})
  }

  say(message: string): void {
    this.messages.emit('urn:x-cast:com.talvek.cast.media', '', message)
  }

  private play(film: ReceiverMedia | undefined): void {
    this.media = film ? { media: film, activeTrackIds: [1] } : null
    Object.assign(this.screen, { mediaInfo: film, isMediaLoaded: Boolean(film) })
    this.remote.emit('MEDIA_INFO_CHANGED', {})
    this.tell({ playerState: film ? 'PLAYING' : 'IDLE' })
  }
}
