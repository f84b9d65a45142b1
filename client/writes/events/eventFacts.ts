import { type EventTimes, eventTimesProblem, isSameTime } from '@fendles/core/events/eventTimes'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { EventRuleError } from './eventRuleError'

export type EventFacts = {
  name: string
  times: EventTimes
  placeId: ThingId | null
  /** The place as text. `placeId` is a place that is saved as a thing. */
  location: string | null
  fendleId: FendleId | null
}

/**
 * Checks only the values that change. This way, an event with an invalid stored time can still be
 * renamed.
 */
export function factsAfter(current: EventFacts, changes: Partial<EventFacts>): EventFacts {
  const { name = current.name, times = current.times, placeId = current.placeId } = changes
  const losesPlace = placeId === null && current.placeId !== null
  const { location = losesPlace ? null : current.location, fendleId = current.fendleId } = changes
  return {
    name: name === current.name ? name : checkedEventName(name),
    times: isSameTime(times, current.times) ? current.times : checkedEventTimes(times),
    placeId,
    location,
    fendleId,
  }
}

export function changedFacts(from: EventFacts, to: EventFacts): Partial<EventFacts> {
  const { name, times, placeId, location, fendleId } = to
  return {
    ...(name !== from.name && { name }),
    ...(!isSameTime(times, from.times) && { times }),
    ...(location !== from.location && { location }),
    // Without `location`, `factsAfter` would clear it when an undo removes the place.
    ...(placeId !== from.placeId && { placeId, location }),
    ...(fendleId !== from.fendleId && { fendleId }),
  }
}

export function checkedEventName(typed: string): string {
  const name = collapseWhitespace(typed)
  if (name === '') throw new EventRuleError('An event needs a name.')
  if (name.length > NAME_MAX_LENGTH) throw new EventRuleError('That name is too long.')
  return name
}

export function checkedEventTimes(times: EventTimes): EventTimes {
  const problem = eventTimesProblem(times)
  if (problem !== null) throw new EventRuleError(problem)
  return times
}
