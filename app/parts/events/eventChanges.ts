import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { DeleteChoice } from '@fendles/client/writes/events/calendarLinks'
import { deleteEvent } from '@fendles/client/writes/events/deleteEvent'
import type { EventFacts } from '@fendles/client/writes/events/eventFacts'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import { updateWholePhoneSeries } from '@fendles/client/writes/events/phoneSeries'
import { undoSeriesChange } from '@fendles/client/writes/events/undoSeriesChange'
import { factsToUndo, updateEvent } from '@fendles/client/writes/events/updateEvent'
import {
  hideOccurrence,
  undoOccurrenceChange,
  updateEventOccurrence,
} from '@fendles/client/writes/events/updateEventOccurrence'
import { updateSeries } from '@fendles/client/writes/events/updateSeries'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { type EventTimes, type EventWhen, eventTimesOf } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { OccurrenceScope } from './askWhichOccurrences'

export type ChangeableEvent = Pick<CalendarEvent, 'id' | 'repeat' | 'from'> & EventTimes

export type EventChanges = Partial<Omit<EventFacts, 'times'>> & {
  /** In the person's time zone. */
  when?: EventWhen
}

type Writer = Pick<LibraryClient, 'write'>

type Change = {
  event: ChangeableEvent
  changes: EventChanges
  scope: OccurrenceScope
  /** The person's time zone. */
  zone: string
}

/** Returns a function that undoes the change, or null if nothing changed. */
export async function changeEvent(
  { write }: Writer,
  { event, changes: { when, ...facts }, scope, zone }: Change,
): Promise<(() => Promise<unknown>) | null> {
  const { id: eventId, repeat } = event
  const changes = { ...facts, ...(when && { times: timesToWrite(event, when, zone) }) }
  if (repeat && scope === 'all') {
    const { after, undo } = await write(updateSeries, { ref: repeat, changes })
    return isEmpty(after) ? null : () => write(undoSeriesChange, undo)
  }
  if (repeat) {
    const change = await write(updateEventOccurrence, { ref: repeat, changes })
    return isEmpty(change.after) ? null : () => write(undoOccurrenceChange, change)
  }
  const update = scope === 'all' ? updateWholePhoneSeries : updateEvent
  const change = await write(update, { eventId, changes })
  if (isEmpty(change.after)) return null
  return () =>
    write(async (ctx: WriteContext) => {
      await update(ctx, { eventId, changes: await factsToUndo(ctx.tx, eventId, change) })
    })
}

const isEmpty = (facts: object) => Object.keys(facts).length === 0

/** Keeps a single event's time zone. For a series, the write functions do that. */
function timesToWrite({ repeat, timezone }: ChangeableEvent, when: EventWhen, zone: string) {
  // An all-day event begins at midnight in its own time zone.
  const times = eventTimesOf(when, when.allDay ? (timezone ?? zone) : zone)
  if (times === null) throw new EventRuleError('That time could not be read.')
  const keepsZone = repeat === null && timezone !== null
  return keepsZone ? { ...times, timezone } : times
}

type Deletion = {
  event: Pick<CalendarEvent, 'id' | 'repeat'>
  scope: OccurrenceScope
  choice?: DeleteChoice
}

/** Returns the id that `restoreEvent` needs. */
export async function removeEvent(
  { write }: Writer,
  { event: { id, repeat }, scope, choice }: Deletion,
): Promise<ThingId> {
  if (repeat && scope === 'this') return write(hideOccurrence, repeat)
  const eventId = repeat ? repeat.seriesId : id
  await write(deleteEvent, { eventId, choice })
  return eventId
}
