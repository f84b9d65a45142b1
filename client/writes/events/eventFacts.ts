import { timeBound } from '@fendles/core/dates/rowTime'
import { type EventTimes, eventTimesProblem } from '@fendles/core/events/eventTimes'
import { cutText } from '@fendles/core/ids/cutText'
import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { EventRuleError } from './eventRuleError'

/** What a person says of an event. */
export type EventFacts = {
  name: string
  times: EventTimes
  /** The place where it is held. */
  placeId: string | null
  fendleId: string | null
}

/** The name as it is kept. An event can't do without one. */
export function checkedEventName(typed: string): string {
  const name = cutText(collapseWhitespace(typed), NAME_MAX_LENGTH).trim()
  if (name === '') throw new EventRuleError('An event needs a name.')
  return name
}

export function checkedEventTimes(times: EventTimes): EventTimes {
  const problem = eventTimesProblem(times)
  if (problem !== null) throw new EventRuleError(problem)
  return times
}

export function timeColumns({ startsAt, endsAt, allDay, timezone }: EventTimes) {
  return {
    starts_at: startsAt && timeBound(startsAt),
    ends_at: endsAt && timeBound(endsAt),
    all_day: allDay,
    timezone,
  }
}
