import { type EventTimes, eventTimesProblem, isSameTime } from '@fendles/core/events/eventTimes'
import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { EventRuleError } from './eventRuleError'

/** What a person says of an event. */
export type EventFacts = {
  name: string
  times: EventTimes
  /** The place where it is held. */
  placeId: ThingId | null
  /** Where it is held, in words. */
  location: string | null
  fendleId: FendleId | null
}

/** The facts after a change. What stays is not checked: calendars hold what nobody could type. */
export function factsAfter(now: EventFacts, changes: Partial<EventFacts>): EventFacts {
  const { name = now.name, times = now.times, placeId = now.placeId } = changes
  // An event that is said to have no place has none in words either.
  const losesPlace = placeId === null && now.placeId !== null
  const { location = losesPlace ? null : now.location, fendleId = now.fendleId } = changes
  return {
    name: name === now.name ? name : checkedEventName(name),
    times: isSameTime(times, now.times) ? now.times : checkedEventTimes(times),
    placeId,
    location,
    fendleId,
  }
}

/** The facts of `to` that `from` has otherwise. */
export function changedFacts(from: EventFacts, to: EventFacts): Partial<EventFacts> {
  const { name, times, placeId, location, fendleId } = to
  return {
    ...(name !== from.name && { name }),
    ...(!isSameTime(times, from.times) && { times }),
    ...(location !== from.location && { location }),
    // Taking a place away takes the words too, so whoever undoes a new place needs both.
    ...(placeId !== from.placeId && { placeId, location }),
    ...(fendleId !== from.fendleId && { fendleId }),
  }
}

/** The name as it is kept. An event can't do without one. */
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
