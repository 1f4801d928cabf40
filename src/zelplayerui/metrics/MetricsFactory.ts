import type { Action, State, TalvekErrorCode } from './enumerations'
import { type MetricOf, MetricType, type NewMetric } from './metrics'

export interface PlayerFailure {
  name: string
  code: number
  ocode: TalvekErrorCode
  message: string
  /** The error ends the playback. */
  stop: boolean
  /** Address of the request that failed. */
  url: string | undefined
}

/** Creates the metrics for `MetricsSession.addMetric`. `position` is where the film is, in seconds. */
export const MetricsFactory = {
  createStateMetric: (state: State, position: number): NewMetric => ({
    type: MetricType.STATE,
    state,
    position,
  }),

  createBearerMetric: (
    bearer: string,
    networkMACAddress: string | undefined,
    position: number,
  ): NewMetric => ({ type: MetricType.BEARER, bearer, networkMACAddress, position }),

  /** For a seek `position` is already the target; `addMetric` replaces it with the place before the seek. */
  createActionMetric: (action: Action, addInfos: string | undefined, position: number): NewMetric => ({
    type: MetricType.ACTION,
    action,
    newPosition: position,
    addInfos,
    position,
  }),

  createQualityMetric: (
    mediaType: MetricOf<'Quality'>['mediaType'],
    previousIndex: number,
    newIndex: number,
    position: number,
  ): NewMetric => ({ type: MetricType.QUALITY, mediaType, previousIndex, newIndex, position }),

  /** `bearer` is the kind of network, if it is known. */
  createErrorMetric: (failure: PlayerFailure, position: number, bearer: string | undefined): NewMetric => ({
    type: MetricType.ERROR,
    ...failure,
    position,
    condition: bearer ? { bearer } : undefined,
  }),
}
