/**
 * Everything that one player consists of, built and connected here and nowhere else.
 *
 * A control gets its services by `useCoreService()`:
 *
 *     const { ui, playerStore, playerService, bus } = useCoreService()
 *
 * - It shows what the stores say (`configStore`, `customUiStore`, `playerStore`, `contentStore`) and what `ui` decides.
 *   Templates, `computed` and `watch` follow the stores, but not a value that was taken out of them before: write
 *   `playerStore.volume`, not `const { volume } = playerStore`.
 * - It acts through the services, and reports what the user did with `bus.emit(UserEvents.…, …)`, also to the host. It
 *   listens with `useBus(BusEvents.…, handler)`, which ends with the component.
 * - Its `data-tooltip` says what it does; the player shows that text in a bubble.
 * - Its texts come from `t('KEY')` of `i18n`, its pictures from `icons`, its sizes and colours from `styles/variables.css`.
 */
import { inject, type InjectionKey, onScopeDispose } from 'vue'
import { Emitter } from '@/emitter'
import { BinauralService } from './audio-3d/BinauralService'
import { PlayerService } from './engine/PlayerService'
import type { BusTable } from './events'
import type { CastPlayerService } from './on-request/cast/CastPlayerService'
import { ConfigStore } from './player/ConfigStore'
import { ContentDataStore } from './player/ContentDataStore'
import { CsaPanelService } from './player/CsaPanelService'
import { CustomSubtitlesService } from './player/CustomSubtitlesService'
import { CustomUiStore } from './player/CustomUiStore'
import { EventService } from './player/EventService'
import { KeyboardService } from './player/KeyboardService'
import { LayoutService } from './player/LayoutService'
import { MessageBoxService } from './player/MessageBoxService'
import { PlayerStore } from './player/PlayerStore'
import { SeekService } from './player/SeekService'
import { UiService } from './player/UiService'
import { VolumeService } from './player/VolumeService'

export class CoreService {
  readonly bus = new Emitter<BusTable>()

  readonly configStore = new ConfigStore()
  readonly customUiStore = new CustomUiStore()
  readonly playerStore = new PlayerStore()
  readonly contentStore = new ContentDataStore()

  readonly layoutService = new LayoutService()
  readonly messageBoxService = new MessageBoxService()
  readonly csaPanelService = new CsaPanelService(this.contentStore, this.configStore)
  // `ui` subscribes first: it reacts to an event before the host gets it, and both before the components do.
  readonly ui = new UiService(this.bus, surroundings(this))
  readonly eventService = new EventService(this.bus)

  readonly keyboardService = new KeyboardService(this.bus)
  readonly playerService = new PlayerService(this.playerStore, this.configStore, this.bus)
  readonly volumeService = new VolumeService(this.playerStore, this.configStore, this.bus)
  readonly seekService = new SeekService(this.playerStore, this.configStore, this.playerService, this.bus)
  readonly binauralService = new BinauralService(this.playerStore)
  readonly customSubtitlesService = new CustomSubtitlesService(this.playerStore, this.bus)

  /** Exists once the host has called `enableCast` and its page has loaded the cast framework. */
  castPlayerService: CastPlayerService | undefined

  /** Pop-overs and tooltips stay inside of this element. Set before the first control is created. */
  rootElement: HTMLElement | undefined

  /** Connects the services with the player's elements, until `signal` aborts. */
  attach(root: HTMLElement, video: HTMLVideoElement, signal: AbortSignal): void {
    this.rootElement = root
    this.layoutService.follow(root, signal)
    this.keyboardService.listen(root, signal)
    this.contentStore.runClock(signal)
    this.playerService.setHtmlElements(video, root)
    this.volumeService.follow(video, signal)
    this.binauralService.setVideoElement(video, signal)
  }

  /** The cast receiver, while it plays in place of this player. */
  get receiver(): CastPlayerService | undefined {
    return this.configStore.isCasting ? this.castPlayerService : undefined
  }

  resetStores(): void {
    this.configStore.reset()
    this.customUiStore.reset()
    this.playerStore.reset()
    this.contentStore.reset()
    this.ui.resetFlags()
  }
}

/** What `UiRules` reads from the other stores. They are getters, so that each rule sees the current value. */
function surroundings({
  layoutService,
  configStore,
  playerStore,
  messageBoxService,
}: Pick<CoreService, 'layoutService' | 'configStore' | 'playerStore' | 'messageBoxService'>) {
  return {
    get isSmall() {
      return layoutService.isSmall
    },
    get isLive() {
      return configStore.isLive
    },
    get isOnDemandLight() {
      return configStore.isOnDemandLight
    },
    get isCasting() {
      return configStore.isCasting
    },
    get isMessageBoxDisplayed() {
      return messageBoxService.isMessageBoxDisplayed
    },
    get isPlayingAds() {
      return playerStore.isPlayingAds
    },
    get playerState() {
      return playerStore.playerState
    },
  }
}

export const coreServiceKey: InjectionKey<CoreService> = Symbol('CoreService')

export function useCoreService(): CoreService {
  const core = inject(coreServiceKey)
  if (!core) throw new Error('This component belongs into a player')
  return core
}

/** Listens to the player's bus for as long as the component is there. */
export function useBus<Name extends keyof BusTable>(
  name: Name,
  handler: (...values: BusTable[Name]) => unknown,
): void {
  onScopeDispose(useCoreService().bus.on(name, handler))
}
