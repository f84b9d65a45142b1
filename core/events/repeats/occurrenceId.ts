import { parse, v5 } from 'uuid'
import { utf8Bytes } from '../../ids/digests'
import { idFrom, type ThingId } from '../../ids/recordId'
import type { SeriesPosition } from './positionInSeries'

/** The ids of all occurrences depend on this, so it must never change. */
const NAMESPACE = parse('6f1d4b52-8c3e-4f0a-9a57-3f7e5a1c2b90')
const MAX_CACHED_IDS = 50_000

const idsByName = new Map<string, ThingId>()

/**
 * The id of one occurrence of a repeating event. It is the same on every device, even before
 * anything is stored, and doesn't change when the series moves.
 */
export function occurrenceId(seriesId: string, { months, rest }: SeriesPosition): ThingId {
  const name = `${seriesId.toLowerCase()}|${months}|${rest}`
  const cached = idsByName.get(name)
  if (cached !== undefined) return cached
  if (idsByName.size >= MAX_CACHED_IDS) idsByName.clear()
  const id = idFrom<ThingId>(v5(utf8Bytes(name), NAMESPACE))
  idsByName.set(name, id)
  return id
}
