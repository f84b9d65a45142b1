import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import { createEvent, type NewEvent } from '@fendles/client/writes/events/createEvent'
import { restoreEvent } from '@fendles/client/writes/events/deleteEvent'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { moveEventToDay } from '@fendles/core/events/eventDays'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { changeWithMessage, tellWithUndo } from '../../base/frame/changeWithMessage'
import {
  type FailureWording,
  NOT_SAVED,
  succeedsOrShowsError,
} from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { withdrawUndoOnceRestored } from '../../base/library/withdrawUndoOnceRestored'
import { clockNow } from '../../base/platform/clock/clock'
import { askDeleteThere } from '../phone-calendar/askDeleteThere'
import { askWhichOccurrences } from './askWhichOccurrences'
import { type ChangeableEvent, changeEvent, type EventChanges, removeEvent } from './eventChanges'

type Change = {
  event: ChangeableEvent
  changes: EventChanges
  /** The message afterwards: "Renamed". Not shown if nothing changed. */
  did: string
  /** Called if the person closed the question which events to change, or the change failed. */
  onNotSaved?(): void
}

type RemovableEvent = ChangeableEvent & Pick<CalendarEvent, 'noteIds'>

/** `change`, `move` and `remove` show a message with Undo and return whether the change was made. */
export function useEventActions() {
  const client = useClient()
  const change = (request: Change) => askAndChange(client, request)
  return {
    change,
    move: (event: ChangeableEvent, day: string) => change(moveOf(event, day)),
    remove: (event: RemovableEvent) => askAndRemove(client, event),
    /** The caller handles errors. */
    create: async (event: NewEvent): Promise<ThingId> => {
      const id = await client.write(createEvent, event)
      if (event.calendarId) syncPhoneCalendar()
      return id
    },
  }
}

function moveOf(event: ChangeableEvent, day: string): Change {
  const zone = activeTimezone()
  const when = moveEventToDay(event, day, zone)
  return { event, changes: { when }, did: movedWording(day, dayKeyInZone(clockNow(), zone)) }
}

function movedWording(day: string, today: string): string {
  if (day === shiftDay(today, 1)) return 'Moved to tomorrow'
  return `Moved to ${dayKeyWording(day, today, true) ?? 'that day'}`
}

async function askAndChange(
  client: LibraryClient,
  { event, changes, did, onNotSaved = () => {} }: Change,
): Promise<boolean> {
  const scope = couldChangeSeries(event, changes) ? await askWhichOccurrences() : 'this'
  const wording = whyRefused(NOT_SAVED)
  const changing = scope && changeEvent(client, { event, changes, scope, zone: activeTimezone() })
  if (!changing || !(await succeedsOrShowsError(changing, wording))) {
    onNotSaved()
    return false
  }
  const undoChange = await changing
  if (undoChange === null) return false
  const isLinked = event.from !== null
  if (isLinked) syncPhoneCalendar()
  tellWithUndo({
    did,
    undo: async () => {
      await undoChange()
      if (isLinked) syncPhoneCalendar()
    },
    undoFailed: wording,
  })
  return true
}

function couldChangeSeries(
  { repeat, from }: ChangeableEvent,
  { name, when }: EventChanges,
): boolean {
  if (repeat !== null) return true
  // Occurrences of a repeating phone event are stored as single events, without `repeat`.
  const isOfPhoneSeries = from !== null && from.seriesId !== null
  const reachesPhone = name !== undefined || when !== undefined
  return isOfPhoneSeries && reachesPhone && !from.detached && !from.readOnly
}

const WITH_PAST_DATES = '“All events” also deletes the dates that are over.'

async function askAndRemove(client: LibraryClient, event: RemovableEvent): Promise<boolean> {
  // Repeating phone events can only be deleted one occurrence at a time.
  const scope = event.repeat ? await askWhichOccurrences(WITH_PAST_DATES) : 'this'
  if (scope === null) return false
  // The app doesn't copy repeating events to the phone.
  const choice = event.repeat ? undefined : await askDeleteThere(client, [event.id])
  if (choice === 'cancel') return false
  const deletedId = await changeWithMessage({
    change: () => removeEvent(client, { event, scope, choice }),
    undo: (id) => client.write(restoreEvent, id),
    did: receipt({
      did: 'Event deleted',
      detail: event.noteIds.length > 0 ? 'its notes are still there' : undefined,
    }),
    undone: receipt({ did: 'The event is back' }),
    failed: whyRefused(
      failure({ verb: 'delete', object: 'that event', detail: 'nothing changed' }),
    ),
    undoFailed: failure({ verb: 'bring back', object: 'that event' }),
  })
  if (deletedId === null) return false
  // A deleted occurrence is only hidden. `withdrawUndoOnceRestored` would take it for restored.
  if (event.repeat === null || scope === 'all')
    withdrawUndoOnceRestored(client, things, [deletedId])
  return true
}

/** Errors from our own rules already contain a sentence for the person. */
function whyRefused(otherwise: string): FailureWording {
  return (error) => (error instanceof EventRuleError ? error.message : otherwise)
}

function syncPhoneCalendar(): void {
  void requestCalendarRead('edit')
}
