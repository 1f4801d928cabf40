import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { Patience } from '@/renderer/business/download/Patience'
import { verdictOn } from '@/renderer/business/download/verdict'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import { Events } from '@/renderer/events'
import type { User } from '@/renderer/model/authentication/User'
import { Video } from '@/renderer/model/contents/Video'
import { VodError } from '@/renderer/model/error/VodError'
import { log } from '@/renderer/utils/log'
import { subscribe } from '@/renderer/utils/subscriptions'

const KEY = 'videosToRelease'

/**
 * Releases the play sessions that no download needs. The platform limits how many a user may have, so each is stored
 * here until the platform has taken it back, even over several starts.
 */
export class VideoReleaseSessionScheduler {
  private static readonly instance: VideoReleaseSessionScheduler = new VideoReleaseSessionScheduler()

  static getInstance(): VideoReleaseSessionScheduler {
    return VideoReleaseSessionScheduler.instance
  }

  /** The `householdId` by `playSessionId`, the oldest first. */
  readonly videosToRelease = new Map<string, string>(stored())
  /** Stored, but not yet to be released. */
  private readonly inUse = new Set<string>()
  /** The releases that are under way: several films removed together would otherwise send them many times. */
  private readonly sending = new Map<string, Promise<void>>()
  private readonly patience = new Patience()
  private state: () => AuthentState = () => AuthentState.Offline

  constructor() {
    if (VideoReleaseSessionScheduler.instance) {
      throw new Error('The VideoReleaseSessionScheduler is a singleton class and cannot be created!')
    }
  }

  /**
   * Tries at the start, after each sign-in and when the network or the platform returns, unless the user is in offline
   * mode.
   */
  start(state: () => AuthentState): void {
    this.state = state
    subscribe(IPCEvents.APP_READY, () => navigator.onLine && this.sendReleaseSessions())
    subscribe(Events.CONNECTED, () => this.sendReleaseSessions())
    subscribe(Events.VYK_MAINTENANCE_EXIT, () => this.sendReleaseSessions())
    window.addEventListener('online', () => void this.sendReleaseSessions())
  }

  add({ playSessionId }: Pick<Video, 'playSessionId'>, { householdId }: Pick<User, 'householdId'>): void {
    if (!playSessionId) return
    this.videosToRelease.set(playSessionId, householdId)
    this.store()
  }

  /**
   * For a play session that has just been opened: releases it after `use`, unless that has called `keep` because a
   * stored download names the session now. An application that is killed meanwhile releases it at its next start.
   */
  async releaseAfter<Result>(
    playSessionId: string,
    user: Pick<User, 'householdId'>,
    use: (keep: () => void) => Promise<Result>,
  ): Promise<Result> {
    this.inUse.add(playSessionId)
    this.add({ playSessionId }, user)
    try {
      return await use(() => {
        this.inUse.delete(playSessionId)
        this.remove(playSessionId)
      })
    } finally {
      if (this.inUse.delete(playSessionId)) void this.sendReleaseSessions()
    }
  }

  remove(playSessionId: string): void {
    this.videosToRelease.delete(playSessionId)
    this.store()
  }

  reset(): void {
    this.videosToRelease.clear()
    this.store()
  }

  async sendReleaseSessions(): Promise<void> {
    if (this.state() === AuthentState.Offline) return
    for (const playSessionId of this.videosToRelease.keys()) {
      if (this.sending.has(playSessionId) || this.inUse.has(playSessionId)) continue
      const sent = this.send(playSessionId).finally(() => this.sending.delete(playSessionId))
      this.sending.set(playSessionId, sent)
    }
    await Promise.all(this.sending.values())
  }

  /**
   * A session that can't be released stays stored for the next try, unless the platform no longer knows it: until then
   * it could cost the user a download. `Playback` has already reported the failure.
   */
  private async send(playSessionId: string): Promise<void> {
    const video = Object.assign(new Video('fake'), { playSessionId })
    this.patience.begin(playSessionId)
    try {
      await ContentApiFactory.getInstance().playbackApi?.releasePlaySession(video)
      this.remove(playSessionId)
      this.patience.pass(playSessionId)
    } catch (error) {
      if (error instanceof VodError && error.details.response?.status === 404)
        return this.remove(playSessionId)
      log.info('[VideoReleaseSessionScheduler] A play session is released later')
      const failure = { verdict: verdictOn(error), isAlone: true }
      this.patience.fail(playSessionId, failure, () => void this.sendReleaseSessions())
    }
  }

  private store(): void {
    localStorage.setItem(KEY, JSON.stringify([...this.videosToRelease]))
  }
}

/** The play sessions that earlier runs could not release. */
function stored(): [string, string][] {
  try {
    const pairs: unknown = JSON.parse(globalThis.localStorage?.getItem(KEY) ?? '[]')
    return Array.isArray(pairs) ? pairs.filter(isPair) : []
  } catch (error) {
    log.error('[VideoReleaseSessionScheduler] The stored play sessions make no sense: ', error)
    return []
  }
}

function isPair(pair: unknown): pair is [string, string] {
  return Array.isArray(pair) && pair.length === 2 && pair.every((text) => typeof text === 'string')
}
