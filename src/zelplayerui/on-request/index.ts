/**
 * Parts that only some hosts need: live services, playlists, a choice of quality and so on. Each part is loaded when it
 * is first shown, so other hosts never load it. `<OnRequest name="…" />` marks its place, and a row here fills it.
 */
import { type Component, defineAsyncComponent } from 'vue'
import type { CoreService } from '../CoreService'

/**
 * `isWanted` decides from the current state of the stores whether the part has a place on the
 * screen. Until the component is rendered, its code is not fetched.
 */
export interface Request {
  isWanted: (core: CoreService) => boolean
  component: Component
}

/**
 * `defineAsyncComponent` calls `load` at the first rendering and keeps the result, so a part that
 * comes and goes is loaded once.
 */
const on = (isWanted: Request['isWanted'], load: () => Promise<{ default: Component }>): Request => ({
  isWanted,
  component: defineAsyncComponent(load),
})

/**
 * A missing playlist and an empty one both count as none.
 */
const hasPlaylist = ({ configStore, contentStore }: CoreService) =>
  configStore.isOnDemand && !!contentStore.playlist?.items.length

/**
 * Channels alone are not enough. They have no list unless the service is live.
 */
const hasChannels = ({ configStore, contentStore }: CoreService) =>
  configStore.isLive && contentStore.channels.length > 0

/**
 * Each path is written out in its own `import()`, which lets the bundler make a separate chunk of
 * it. `satisfies` checks the rows and still keeps their exact names, which a type annotation would
 * widen to `string`. Conditions read the stores on every call, so settings and picture-in-picture
 * disappear as soon as casting begins.
 */
export const requests = {
  launchingImage: on(
    ({ configStore }) => configStore.isLive,
    () => import('./live/LaunchingImage.vue'),
  ),
  liveProgressBar: on(
    ({ configStore }) => configStore.isLive,
    () => import('./live/LiveProgressBar.vue'),
  ),
  liveList: on(hasChannels, () => import('./live/LiveVirtualZappingList.vue')),
  livePreview: on(hasChannels, () => import('./live/LiveVirtualZappingListPreview.vue')),
  zappingLabel: on(
    ({ configStore, ui }) => configStore.isLive && !ui.showVZL,
    () => import('./live/ZappingLabel.vue'),
  ),
  liveToolBar: on(
    ({ configStore }) => configStore.isLive,
    () => import('./live/LiveToolBar.vue'),
  ),
  playlist: on(hasPlaylist, () => import('./playlist/OnDemandVirtualZappingList.vue')),
  playlistPreview: on(hasPlaylist, () => import('./playlist/OnDemandVirtualZappingListPreview.vue')),
  lightToolBar: on(
    ({ configStore }) => configStore.isOnDemandLight,
    () => import('./light/OnDemandLightToolBar.vue'),
  ),
  settings: on(
    ({ configStore }) => configStore.isBitrateLevelEnabled && !configStore.isCasting,
    () => import('./quality/SettingsButton.vue'),
  ),
  settingsPanel: on(
    ({ ui }) => ui.showSettingsPanel,
    () => import('./quality/SettingsPanel.vue'),
  ),
  next: on(
    ({ ui }) => ui.showNextButton,
    () => import('./buttons/NextButton.vue'),
  ),
  record: on(
    ({ configStore }) => configStore.isRecordEnabled,
    () => import('./buttons/RecordButton.vue'),
  ),
  pip: on(
    ({ configStore }) => configStore.pipModeEnabled && !configStore.isCasting,
    () => import('./buttons/PipButton.vue'),
  ),
  advertiser: on(
    ({ ui, playerStore }) => ui.showAdsUrl && Boolean(playerStore.currentAdClip?.clipThroughUrl),
    () => import('./advertising/AdsUrl.vue'),
  ),
  castButton: on(
    ({ configStore }) => configStore.castEnabled,
    () => import('./cast/CastButton.vue'),
  ),
  cast: on(
    ({ configStore }) => configStore.isCasting,
    () => import('./cast/Cast.vue'),
  ),
} satisfies Record<string, Request>

/** Channels or videos follow below the controls. */
export const hasList = (core: CoreService) => hasPlaylist(core) || hasChannels(core)

/**
 * Taken from the table, so a new row is a valid name at once and a misspelt one fails to compile.
 */
export type RequestName = keyof typeof requests
