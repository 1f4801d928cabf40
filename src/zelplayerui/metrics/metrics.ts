import type { Action, State, TalvekErrorCode } from './enumerations'

export const MetricType = {
  STATE: 'State',
  BEARER: 'Bearer',
  QUALITY: 'Quality',
  ACTION: 'Action',
  ERROR: 'Error',
} as const
export type MetricType = (typeof MetricType)[keyof typeof MetricType]

interface Entry<Type extends MetricType> {
  type: Type
  /** Where the playback was, in seconds. */
  position: number
  /** When the session took it, in milliseconds since the epoch. */
  date: number
}
interface LastingEntry<Type extends MetricType> extends Entry<Type> {
  /** When the next metric of the same type came. */
  endDate?: number
}

export interface StateMetric extends LastingEntry<'State'> {
  state: State
}
/** The picture's quality has changed. Both indexes are places in the session's `qualities`. */
export interface QualityMetric extends LastingEntry<'Quality'> {
  mediaType: 'video'
  /** Not a number before the first change. */
  previousIndex: number
  /** -1 for a quality that is not in the list. */
  newIndex: number
}
export interface ActionMetric extends Entry<'Action'> {
  action: Action
  /** The target of a seek, in seconds. */
  newPosition: number
  addInfos?: string | undefined
}
/** The kind of network, as the host names it. */
export interface BearerMetric extends Entry<'Bearer'> {
  bearer: string
  networkMACAddress?: string | undefined
}
export interface ErrorMetric extends Entry<'Error'> {
  name: string
  code: number
  ocode: TalvekErrorCode
  message: string
  /** The error ended the playback. */
  stop: boolean
  condition?: { bearer: string } | undefined
  /** Address of the request that failed. */
  url?: string | undefined
}

export type Metric = StateMetric | QualityMetric | ActionMetric | BearerMetric | ErrorMetric
export type MetricOf<Type extends MetricType> = Extract<Metric, { type: Type }>

/** A metric without its dates, which the session adds. */
export type NewMetric = Undated<Metric>
type Undated<Each> = Each extends Metric ? Omit<Each, 'date' | 'endDate'> : never
