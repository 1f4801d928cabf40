/*
 * Decides which audio and text track the engine should prefer when a film is loaded. The host's
 * wishes stay in memory, while the user's choices go to `localStorage`, and only while saving is
 * enabled. `PlayerService` reports each choice through `remember` and reads `configuration` at
 * every `load`, so a change of preference takes effect with the next film.
 */
import type { EngineConfiguration, MediaEngine, TrackPreference } from '@/lib/media-engine'
import { type AudioKind, MediaType, type TextKind } from '../enumerations'
import { log } from '../log'
import { readSaved, save } from '../player/saved-values'
import { preferenceFor } from './tracks'

type Choice = TrackPreference & { lang?: string | undefined }
type Saved = Partial<Record<MediaType, Choice>>

/** The languages with which a film begins: the user's last choice, where the host keeps it, or the host's own. */
export class PreferredTracks {
  private readonly wanted: Saved = {}
  private isSaving = false
  private key = 'zelplayer-media-settings'

  prefer(type: MediaType, lang: string | undefined, kind?: AudioKind | TextKind): void {
    this.wanted[type] = { lang, ...preferenceFor(kind) }
  }

  /** Remember in the browser what the user chooses. */
  enableSaving(enabled: boolean, key?: string): void {
    this.isSaving = enabled
    if (key) this.key = key
    // Runs after the key has been replaced, so a new key given along with `false` is the one that
    // is cleared.
    if (!enabled) localStorage.removeItem(this.key)
  }

  /** The user has chosen the track that plays now, or none. */
  remember(type: typeof MediaType.Audio | typeof MediaType.Text, engine: MediaEngine): void {
    if (!this.isSaving) return
    const track =
      type === MediaType.Audio
        ? engine.audioTracks[engine.selectedAudioTrack]
        : engine.textTracks[engine.selectedTextTrack]
    // With no track selected the index is -1 and `choice` is undefined, so the host's wish applies
    // to the next film.
    const choice = track && {
      lang: track.language,
      kind: track.kind || undefined,
      role: track.roles[0],
      accessibility: track.accessibility[0],
    }
    // The spread keeps the saved choice of the other media type.
    save(this.key, { ...this.saved, [type]: choice })
  }

  get configuration(): EngineConfiguration {
    const { lang: audioLanguage, ...audioKind } = this.choice(MediaType.Audio)
    const { lang: textLanguage, ...textKind } = this.choice(MediaType.Text)
    log.debug(`PlayerService - set preferred audio: lang = ${audioLanguage}, kind = `, audioKind)
    log.debug(`PlayerService - set preferred text: lang = ${textLanguage}, kind = `, textKind)
    return {
      preferredAudioLanguage: audioLanguage,
      preferredAudioKind: audioKind,
      preferredTextLanguage: textLanguage,
      preferredTextKind: textKind,
    }
  }

  private choice(type: MediaType): Choice {
    const saved = this.isSaving ? this.saved[type] : undefined
    // A saved choice counts only if it has a language, and then as a whole: its kind and role are
    // never mixed with the host's.
    const { lang, kind, role, accessibility } = (saved?.lang ? saved : this.wanted[type]) ?? {}
    return { lang, kind, role, accessibility }
  }

  private get saved(): Saved {
    return (readSaved(this.key) ?? {}) as Saved
  }
}
