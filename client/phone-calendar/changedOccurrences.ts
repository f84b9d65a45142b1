import { isDayKey, startOfDay } from '@fendles/core/dates/dayKeys'
import { DAY_MS } from '@fendles/core/dates/zones'
import {
  normalizeFields,
  type SyncedFields,
} from '@fendles/core/events/phone-calendar/calendarFields'
import { fieldsOnPhone } from '@fendles/core/events/phone-calendar/movedSeries'
import type { FoundPlan, LinkedPlan } from './linkPlans'
import { splitExternalId } from './phoneFields'

/** Occurrences that have been moved further than this aren't recognized. */
const MAX_MOVE_MS = 31 * DAY_MS

/**
 * If someone changes a single occurrence of a repeating event, the phone gives it a new id. Maps such phone events to
 * the `linkId` they had before. They are recognized if either their start or their name is still the same.
 */
export function matchChangedOccurrences(
  lost: readonly LinkedPlan[],
  phoneEvents: readonly FoundPlan[],
  zone: string,
): Map<FoundPlan, string> {
  const detached = phoneEvents
    .filter(({ event }) => event.isDetached)
    .map((found) => ({ found, ...keysOf(found, found.fields, zone) }))
  const pairs = lost.flatMap((link) => {
    const { start, name } = keysOf(link, fieldsOnPhone(link), zone)
    return detached.flatMap(({ found, ...changed }) => {
      const movedMs = Math.abs(changed.start - start)
      const isRenamed = changed.name !== name
      const isSame = isRenamed ? movedMs === 0 : movedMs <= MAX_MOVE_MS
      return isSame && found.calendarId === link.calendarId
        ? [{ linkId: link.linkId, found, isRenamed, movedMs }]
        : []
    })
  })
  // The name counts more than the start: people often move an event to the time of another one that they delete.
  pairs.sort((a, b) => Number(a.isRenamed) - Number(b.isRenamed) || a.movedMs - b.movedMs)
  const linkIds = new Map<FoundPlan, string>()
  const matched = new Set<string>()
  for (const { linkId, found } of pairs) {
    if (linkIds.has(found) || matched.has(linkId)) continue
    linkIds.set(found, linkId)
    matched.add(linkId)
  }
  return linkIds
}

/** The start is `NaN` for an event that doesn't repeat. */
function keysOf(
  { externalId }: { externalId: string },
  fields: Partial<SyncedFields>,
  zone: string,
): { start: number; name: string | null } {
  const { originalStart } = splitExternalId(externalId)
  const isDay = isDayKey(originalStart)
  const start = isDay ? startOfDay(originalStart, zone) : Date.parse(originalStart ?? '')
  return { start, name: normalizeFields(fields).name }
}
