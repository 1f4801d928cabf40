/*
 * Answers the window's questions about account, network and titles by delegating to one
 * `PlatformApi`, which carries the user's `TvInit`. Lists and articles go through the `Catalogue`,
 * and `toContentInfo` turns single articles into details with the same image base as the lists.
 * The calls made here directly are wrapped by `reportingForSession`, which passes failures to
 * `VykLoggerService`; that service in turn sends its records through `logError`. The settings are
 * fixed at construction, so a changed configuration needs a new client.
 */
import type { Configuration } from '@/configuration'
import { http } from '@/renderer/business/http/HttpClient'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import type { User } from '@/renderer/model/authentication/User'
import type { Content } from '@/renderer/model/contents/Content'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Season } from '@/renderer/model/contents/Season'
import { Video } from '@/renderer/model/contents/Video'
import { isAbsoluteUrl } from '@/renderer/utils/url'
import { failureRecord } from '../logger/VykLogRecord'
import { VykLoggerService } from '../logger/VykLoggerService'
import type { TvInit } from '../tvinit/TvInit'
import { getUserInfo, registerUser } from './account'
import { Catalogue, type CatalogIds } from './catalogue'
import { toContentInfo, type ContentMetadata } from './content-info'
import { logging, reporting } from './platform-calls'
import { recordsOf, type ArticleItem } from './platform-items'
import { PlatformApi } from './PlatformApi'
import { vykApi } from './vyk-api'

/** Minutes. */
const MOVIE_DURATION = 120
/**
 * Also minutes. Both defaults apply when the remote configuration gives no duration or gives 0.
 */
const EPISODE_DURATION = 60

export interface SeasonMetadata extends ContentMetadata {
  /** The episodes that can still be ordered, as the platform gives them; only of a season that the user holds. */
  episodes?: ArticleItem[]
}

/**
 * The platform's content service. It throws the application's errors, and has then reported those of platform and
 * network to the platform's error log.
 */
export class Cadmo {
  private readonly version: string
  private readonly appFamily: string
  private readonly imageBase: string | undefined
  private readonly api: PlatformApi
  private readonly catalogue: Catalogue

  /**
   * `catalogIds` is handed in rather than created here because `ContentApiFactory` passes the same
   * map to each client it builds, so its entries outlast a change of user.
   */
  constructor(config: NonNullable<Configuration['VYK']>, tvInit: TvInit, catalogIds?: CatalogIds) {
    const { URL = '', VERSION = '', APPFAMILY = '', PROXY_IMG_URL = '' } = config
    this.version = VERSION
    this.appFamily = APPFAMILY
    // A relative or empty proxy address counts as none: image addresses can't be resolved against
    // it.
    this.imageBase = isAbsoluteUrl(PROXY_IMG_URL) ? PROXY_IMG_URL : undefined
    this.api = new PlatformApi(`${URL}/${VERSION}`, tvInit)
    // Read once: a remote configuration that arrives later has no effect on this client.
    const { DEFAULT_MOVIE_DURATION, DEFAULT_EPISODE_DURATION } = RemoteService.config?.DOWNLOAD ?? {}
    const settings = {
      imageBase: this.imageBase,
      movieDuration: DEFAULT_MOVIE_DURATION || MOVIE_DURATION,
      episodeDuration: DEFAULT_EPISODE_DURATION || EPISODE_DURATION,
    }
    this.catalogue = new Catalogue(this.api, settings, catalogIds)
  }

  getVersion(): string {
    return this.version
  }

  getUserInfo(isAskedFor?: boolean): Promise<User> {
    return getUserInfo(this.api, this.appFamily, isAskedFor)
  }

  /** Sets the user's status. */
  registerUser(user: User): Promise<void> {
    return registerUser(this.api, user)
  }

  /** Whether the user connects from a country where the service may be used. */
  getNetworkInfo(isAskedFor?: boolean): Promise<boolean> {
    const path = vykApi.networkInfo()
    return this.reportingForSession(path, 'Cadmo - getNetworkInfo : ', async () => {
      const answer = await this.api.get<{ inAllowedCountry?: boolean }>(path, { isAskedFor })
      // An answer without the field is a failure, not a refusal: only an explicit `false` may tell
      // the user that his country is excluded. Thrown inside the wrapped call, the error takes the
      // same way as one of the network.
      if (answer?.inAllowedCountry === undefined) throw new Error('Cadmo - getNetworkInfo Error')
      return answer.inAllowedCountry
    })
  }

  getAllContents(user: User): Promise<ContentStore> {
    return this.catalogue.getAllContents(user)
  }

  async getContentMetadata(content: Content, user: User, isAskedFor?: boolean): Promise<ContentMetadata> {
    // The answer is returned as loose details rather than a title, so that the caller can merge it
    // into the content he already holds.
    return toContentInfo(await this.catalogue.getArticle(idOf(content), user, isAskedFor), this.imageBase)
  }

  async getSeasonMetadata(season: Season, user: User, isAskedFor?: boolean): Promise<SeasonMetadata> {
    // A season without videos is one that the user can still order, as
    // `CatalogueMapping.getSeasons` creates them. He holds no article of it, so it is looked up
    // among the offered ones.
    if (!season.videoCount) {
      return toContentInfo(await this.catalogue.getOfferedSeason(season.id, user), this.imageBase)
    }
    const item = await this.catalogue.getArticle(season.id, user, isAskedFor)
    const metadata: SeasonMetadata = toContentInfo(item, this.imageBase)
    const episodes = recordsOf(item?.episodes)
    // Without episodes in the answer the field stays absent; with episodes of which none is
    // browsable it is an empty list. `browsable` must be exactly `true`, so an episode that lacks
    // it is left out.
    if (episodes.length)
      metadata.episodes = episodes.filter(({ seasonInfo }) => seasonInfo?.browsable === true)
    return metadata
  }

  /** Succeeds once the platform answers without announcing a maintenance. */
  about(): Promise<unknown> {
    const path = vykApi.about()
    // Sent by `http` itself and not by `api`, so no token is added here. The header keeps a cache
    // from answering with a stored copy without asking the platform, which would hide a
    // maintenance.
    const request = { url: this.api.addressOf(path), headers: { 'Cache-Control': 'no-cache' } }
    return this.reportingForSession(path, 'Cadmo - about : ', async () => (await http.send(request)).data)
  }

  /** Only for `VykLoggerService`, through which everybody else reports errors. */
  logError(user: User, record: object): Promise<void> {
    // Wrapped in `logging` alone: with `reportingForSession`, a report that fails would be handed
    // to the log service again, which would send it here once more.
    return logging('Cadmo - logError ', () => this.api.report(vykApi.logError(user.application), record))
  }

  private reportingForSession<Result>(
    path: string,
    title: string,
    call: () => Promise<Result>,
  ): Promise<Result> {
    // The record needs the full address, since `path` is only the part after the base address and
    // version.
    return reporting(
      () => logging(title, call),
      (error) => VykLoggerService.getInstance().log(failureRecord(error, this.api.addressOf(path))),
    )
  }
}

/** The platform knows a video by its `videoId`, which several videos of the window can share. */
function idOf(content: Content): string {
  // For example, a film ordered with ticket `T` in household `H1` has the id `T_H1`, which is made
  // up by this application; with the order's `videoId` 77, the platform is asked for `77`.
  return content instanceof Video ? content.videoId : content.id
}
