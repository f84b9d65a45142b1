import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestStoreRead } from '@fendles/client/phone-calendar/requestStoreRead'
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
import { changeWithUndo, tellWithUndo } from '../../base/frame/changeWithUndo'
import { type FailureWording, NOT_SAVED, succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { endOfferOnceBack } from '../../base/library/endOfferOnceBack'
import { useClient } from '../../base/library/useClient'
import { clockNow } from '../../base/platform/clock'
import { askDeleteThere } from './askDeleteThere'
import { askWhichDates } from './askWhichDates'
import { type ChangeableEvent, changeEvent, type EventChanges, removeEvent } from './eventChanges'

type Change = {
  event: ChangeableEvent
  changes: EventChanges
  /** What the person reads: "Renamed". Nothing, if all of it was so already. */
  did: string
  failed?: string
}

type RemovableEvent = ChangeableEvent & Pick<CalendarEvent, 'noteIds'>

/**
 * What a person does with an event. Of one that repeats, these ask which dates are meant; they say
 * what was done and offer the way back. They give whether it was done.
 */
export function useEventActions() {
  const client = useClient()
  const change = (asked: Change) => changeAsked(client, asked)
  return {
    change,
    move: (event: ChangeableEvent, day: string) => change(moveOf(event, day)),
    remove: (event: RemovableEvent) => removeAsked(client, event),
    /** Gives its id. A refusal is told by whoever asked, who still has the words it was typed in. */
    create: async (event: NewEvent): Promise<ThingId> => {
      const id = await client.write(createEvent, event)
      if (event.calendarId) tellPhone()
      return id
    },
  }
}

function moveOf(event: ChangeableEvent, day: string): Change {
  const zone = activeTimezone()
  const when = moveEventToDay(event, day, zone)
  return { event, changes: { when }, did: movedWording(day, dayKeyInZone(clockNow(), zone)) }
}

/** "Moved to tomorrow", "Moved to Fri 8 Jan" */
function movedWording(day: string, today: string): string {
  if (day === shiftDay(today, 1)) return 'Moved to tomorrow'
  return `Moved to ${dayKeyWording(day, today, true) ?? 'that day'}`
}

async function changeAsked(
  client: LibraryClient,
  { event, changes, did, failed = NOT_SAVED }: Change,
): Promise<boolean> {
  const dates = isForOthersToo(event, changes) ? await askWhichDates() : 'this'
  if (dates === null) return false
  const wording = whyRefused(failed)
  const changing = changeEvent(client, { event, changes, dates, zone: activeTimezone() })
  if (!(await succeedsOrTells(changing, wording))) return false
  const takeBack = await changing
  if (takeBack === null) return false
  const isLinked = event.from !== null
  if (isLinked) tellPhone()
  tellWithUndo({
    did,
    undo: async () => {
      await takeBack()
      if (isLinked) tellPhone()
    },
    undoFailed: wording,
  })
  return true
}

/** Whether a change can be meant for other dates, of a series here or in the phone's calendar. */
function isForOthersToo({ repeat, from }: ChangeableEvent, { name, when }: EventChanges): boolean {
  if (repeat !== null) return true
  const isOfPhoneSeries = from !== null && from.seriesId !== null
  const reachesPhone = name !== undefined || when !== undefined
  return isOfPhoneSeries && reachesPhone && !from.detached && !from.readOnly
}

async function removeAsked(client: LibraryClient, event: RemovableEvent): Promise<boolean> {
  // Of the phone's own series, one date goes at a time.
  const dates = event.repeat ? await askWhichDates() : 'this'
  if (dates === null) return false
  const choice = await askDeleteThere(client, event)
  if (choice === 'cancel') return false
  const deletedId = await changeWithUndo({
    change: () => removeEvent(client, { event, dates, choice }),
    undo: (id) => client.write(restoreEvent, id),
    did: receipt({
      did: 'Event deleted',
      still: event.noteIds.length > 0 ? 'its notes are still there' : undefined,
    }),
    undone: receipt({ did: 'The event is back' }),
    failed: whyRefused(failure({ verb: 'delete', object: 'that event', still: 'nothing changed' })),
    undoFailed: failure({ verb: 'bring back', object: 'that event' }),
  })
  if (deletedId === null) return false
  // One date of a series is only hidden.
  if (event.repeat === null || dates === 'all') endOfferOnceBack(client, things, [deletedId])
  return true
}

/** The rules of events say why they refuse. */
function whyRefused(otherwise: string): FailureWording {
  return (error) => (error instanceof EventRuleError ? error.message : otherwise)
}

function tellPhone(): void {
  void requestStoreRead('edit')
}
