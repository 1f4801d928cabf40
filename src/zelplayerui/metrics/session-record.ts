/**
 * What the operator's service is told of a session. Dates and positions are in milliseconds there, bitrates in kbit/s;
 * what is not known is left out.
 */
import type { MetricsFilters } from '../types'
import { Action, State } from './enumerations'
import { type ActionMetric, type ErrorMetric, MetricType, type QualityMetric } from './metrics'
import type { MetricsSession, TrackDescription } from './MetricsSession'

/**
 * Typed by `Action`, so a new action does not compile until it has a code here.
 */
const UsageType: Readonly<Record<Action, number>> = {
  [Action.PLAY]: 1,
  [Action.PAUSE]: 2,
  [Action.STOP]: 3,
  [Action.FFWD]: 4,
  [Action.FBWD]: 5,
  [Action.SEEK]: 6,
  [Action.CHANGE_AUDIO]: 7,
  [Action.CHANGE_SUBT]: 8,
}

/** The description of a session's picture; undefined before the film is loaded. */
export const pictureOf = (session: MetricsSession): TrackDescription | undefined =>
  session.getSession().tracks.find(({ mediaType }) => mediaType === 'video')

export function sessionRecord(session: MetricsSession, filters: MetricsFilters = {}): object {
  // The fields named here are renamed, converted or used in decisions; the rest is read from
  // `known`. The record is put together field by field, so a new field of the session is not sent
  // until it is added below.
  const { id, duration, uri, state, onError, startPlayingDate, endDate, maxPosition, ...known } =
    session.getSession()
  // One reading of the clock serves the whole record, so that periods still open end at the same
  // moment in each count.
  const now = Date.now()
  const picture = pictureOf(session)
  const isLive = duration === Infinity
  // Unknown values stay in the object as undefined and disappear when it is written as JSON. A
  // test checks the order of the first fields.
  return {
    clientSessionId: id,
    pfsSessionId: known.pfsSessionId,
    uuid: known.uuid,
    terminalId: known.terminalId,
    macAddress: known.macAddress,
    modelName: known.modelName,
    firmwareVersion: known.firmwareVersion,
    startPosition: toMilliseconds(known.startPosition) ?? 0,
    urlPFS: known.urlPFS,
    clientType: known.clientType ?? 'I',
    url: uri,
    status: state !== State.STOPPED ? 'IN_PROGRESS' : onError ? 'KO' : 'OK',
    userAgent: known.userAgent,
    contentId: known.contentId,
    contentDuration: Number.isFinite(duration) ? duration : undefined,
    watchStartDate: startPlayingDate,
    watchEndDate: startPlayingDate && (endDate ?? now),
    maxPosition: isLive ? undefined : toMilliseconds(maxPosition),
    startLaunchDate: known.startDate,
    startBufferingDate: known.startBufferingDate,
    userData: known.userData,
    metadata: {
      application: { name: known.applicationName, version: known.applicationVersion },
      player: { type: known.playerType, version: known.playerVersion },
      encodingBr: picture?.qualities?.map(({ bitrate, ...size }) => ({
        ...size,
        bitrate: toKilobits(bitrate),
      })),
      contentType: known.contentType,
      contentEncodingFormat: picture?.codec,
      encapsulation: picture?.mimeType,
    },
    condition: {
      bearers: session
        .getMetrics(MetricType.BEARER)
        .map(({ date, bearer, networkMACAddress }) => ({ startDate: date, bearer, networkMACAddress })),
    },
    events: {
      error: session.getMetrics(MetricType.ERROR, filters.error).map(errorEntry),
      profil: picture
        ? session.getMetrics(MetricType.QUALITY, filters.profil).map((metric) => profilEntry(metric, picture))
        : [],
      usage: session.getMetrics(MetricType.ACTION, filters.usage).map(usageEntry),
    },
    counts: {
      error: countErrors(session.getMetrics(MetricType.ERROR)),
      profil: picture ? countProfils(session.getMetrics(MetricType.QUALITY), picture, now) : [],
      playing: countState(session, State.PLAYING, now),
      buffering: countState(session, State.BUFFERING, now),
      seeking: countState(session, State.SEEKING, now),
      paused: countState(session, State.PAUSED, now),
    },
  }
}

/**
 * Used for the list in the session record and for the real-time record alike, so a change here
 * shows in both.
 */
export function errorEntry({ date, position, url, ocode, name, condition }: ErrorMetric): object {
  return {
    date,
    position: toMilliseconds(position),
    url,
    talvekErrorCode: ocode,
    errorCode: name,
    condition: { bearer: condition?.bearer },
  }
}

/**
 * The picture has to be the one whose `qualities` the two indexes refer to.
 */
export function profilEntry(
  { date, position, previousIndex, newIndex }: QualityMetric,
  picture: TrackDescription,
): object {
  return {
    date,
    position: toMilliseconds(position),
    originBitrate: bitrateAt(picture, previousIndex),
    changeBitrate: bitrateAt(picture, newIndex),
  }
}

export function usageEntry({ date, position, newPosition, action, addInfos }: ActionMetric): object {
  // A seek from 60 to 120 seconds gives "60000;120000", which takes the place of the action's own
  // `addInfos`.
  const way = `${toMilliseconds(position)};${toMilliseconds(newPosition)}`
  return {
    date,
    position: toMilliseconds(position),
    typeCode: UsageType[action],
    addInfos: action === Action.SEEK ? way : addInfos,
  }
}

/**
 * Gets the full list, not the filtered one, so the totals hold even when `events` is shortened.
 */
function countErrors(errors: ErrorMetric[]): object[] {
  const counts = new Map<string, { talvekErrorCode: number; nb: number; bearer: string | undefined }>()
  for (const { ocode, condition } of errors) {
    // Errors of one class are counted apart for each bearer: two of class 20 and one of class 10
    // on wifi give two entries, with `nb` 2 and 1. They keep the order in which they first
    // occurred.
    const key = `${ocode} ${condition?.bearer}`
    const count = counts.get(key) ?? { talvekErrorCode: ocode, nb: 0, bearer: condition?.bearer }
    count.nb++
    counts.set(key, count)
  }
  return [...counts.values()]
}

function countProfils(changes: QualityMetric[], picture: TrackDescription, now: number): object[] {
  const counts = new Map<number, { changeBitrate: number; nb: number; time: number }>()
  // The latest change has no `endDate` yet and is counted up to `now`.
  for (const { newIndex, date, endDate = now } of changes) {
    const changeBitrate = bitrateAt(picture, newIndex)
    // Grouped by the rounded bitrate, not by the index: qualities that round to the same kbit/s
    // share an entry, and those not in the list come together under 0.
    const count = counts.get(changeBitrate) ?? { changeBitrate, nb: 0, time: 0 }
    count.nb++
    count.time += endDate - date
    counts.set(changeBitrate, count)
  }
  return [...counts.values()]
}

function countState(session: MetricsSession, wanted: State, now: number): object | undefined {
  const times = session.getMetrics(MetricType.STATE).filter(({ state }) => state === wanted)
  // A state that did not occur is left out of the record instead of being told as zero.
  if (times.length === 0) return undefined
  return {
    count: times.length,
    duration: times.reduce((sum, { date, endDate = now }) => sum + endDate - date, 0),
  }
}

/** 0 for a quality that is not in the list, as before the first one. */
const bitrateAt = (picture: TrackDescription, index: number) =>
  toKilobits(picture.qualities?.[index]?.bitrate ?? 0)
const toKilobits = (bitrate: number) => Math.round(bitrate / 1000)
/**
 * A missing argument becomes NaN and so takes the same way as NaN and Infinity, to undefined. Zero
 * is finite and stays 0.
 */
const toMilliseconds = (seconds = NaN) => (Number.isFinite(seconds) ? Math.round(seconds * 1000) : undefined)
