import type { DayRange } from '../../dates/dayRange'
import type { ThingId } from '../../ids/recordId'
import type { EventTimes } from '../eventTimes'
import type { RepeatProblem } from './expandSeries'

const MAX_CACHED_PERIODS = 4000

/** A repeating event's occurrences in the part of one half-year that has been computed so far. */
export type SeriesPeriod = DayRange & {
  problem: RepeatProblem | null
  occurrences: (EventTimes & {
    id: ThingId
    occurrenceStart: string
    startsAt: string
    rowId: ThingId | null
  })[]
}

export type OccurrenceCache = ReturnType<typeof createOccurrenceCache>

/** `fingerprint` contains everything that the occurrences depend on. If it has changed, they are computed again. */
export function createOccurrenceCache(limit = MAX_CACHED_PERIODS) {
  const entries = new Map<string, { fingerprint: string; period: SeriesPeriod }>()
  return {
    get size() {
      return entries.size
    },
    clear: () => entries.clear(),
    get(key: string, fingerprint: string): SeriesPeriod | null {
      const entry = entries.get(key)
      return entry?.fingerprint === fingerprint ? entry.period : null
    },
    put(key: string, fingerprint: string, period: SeriesPeriod) {
      entries.delete(key)
      const [oldest] = entries.keys()
      if (entries.size >= limit && oldest !== undefined) entries.delete(oldest)
      entries.set(key, { fingerprint, period })
    },
  }
}
