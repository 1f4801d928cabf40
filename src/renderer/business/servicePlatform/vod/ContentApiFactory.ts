import type { Configuration } from '@/configuration'
import { VykLoggerService } from '../logger/VykLoggerService'
import { TvInit } from '../tvinit/TvInit'
import { Cadmo } from './Cadmo'
import type { CatalogIds } from './catalogue'
import { Playback } from './Playback'
import { VodErrorHandler } from './VodErrorHandler'

/**
 * Holds the window's clients of the video platform. They share one token and serve one user: the next one gets clients
 * of his own.
 */
export class ContentApiFactory {
  private static instance: ContentApiFactory | undefined

  static getInstance(): ContentApiFactory {
    return (ContentApiFactory.instance ??= new ContentApiFactory())
  }

  config: Configuration['VYK']
  tvInitConfig: Configuration['TVINIT']
  playbackConfig: Configuration['PLAYBACK']

  private clients: ReturnType<typeof this.build> | undefined
  private errorHandler: VodErrorHandler | undefined
  private readonly catalogIds: CatalogIds = new Map()

  constructor() {
    if (ContentApiFactory.instance) {
      throw new Error('The ContentApiFactory is a singleton class and cannot be created!')
    }
  }

  /**
   * Gives the client with which the next user signs in; the configuration must have its three sections. The platform's
   * log keeps it when he goes offline: later clients have no token of his.
   */
  initialize(): Cadmo {
    const { api } = (this.clients ??= this.build())
    VykLoggerService.getInstance().setPlatform(api)
    return api
  }

  get api(): Cadmo | undefined {
    return this.isConfigured ? (this.clients ??= this.build()).api : undefined
  }

  get playbackApi(): Playback | undefined {
    return this.isConfigured ? (this.clients ??= this.build()).playbackApi : undefined
  }

  /** Aborts the last user's requests. The next access builds new clients. */
  reset(): void {
    this.clients?.tvInit.end()
    this.clients = undefined
  }

  private get isConfigured(): boolean {
    return Boolean(this.config && this.tvInitConfig && this.playbackConfig)
  }

  private build() {
    const { config, tvInitConfig, playbackConfig } = this
    if (!config || !tvInitConfig || !playbackConfig) {
      throw new Error('The configuration lacks the sections of the video platform')
    }
    this.errorHandler ??= new VodErrorHandler(config, [playbackConfig.URL, playbackConfig.LICENSE_BASE_URL])
    const tvInit = new TvInit(tvInitConfig)
    const api = new Cadmo(config, tvInit, this.catalogIds)
    return { tvInit, api, playbackApi: new Playback(playbackConfig, tvInit) }
  }
}
