import { spanOfEvent, whenOfEdit, whenOfSpan } from '@fendles/app/base/dates/eventSpan'
import { useMoment } from '@fendles/app/base/dates/useMoment'
import { hasSameStart, isWholeDay, sameSpan, type WhenSpan } from '@fendles/app/base/dates/whenSpan'
import { chipWording } from '@fendles/app/base/dates/whenWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openEvent } from '@fendles/app/base/frame/navigation/openEvent'
import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { thingListAddress } from '@fendles/app/base/frame/navigation/openThingList'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { askWhichOccurrences } from '@fendles/app/parts/events/askWhichOccurrences'
import { useEventActions } from '@fendles/app/parts/events/eventActions'
import type { EventOnPage } from '@fendles/app/parts/events/eventOnPage'
import { fendleChangeWording } from '@fendles/app/parts/fendles/fendleChangeWording'
import { fendleNamer } from '@fendles/app/parts/fendles/fendleReads'
import { useOfferedCalendars } from '@fendles/app/parts/phone-calendar/useOfferedCalendars'
import { ensureOccurrenceRow } from '@fendles/client/writes/events/storedOccurrences'
import { ALL_DAY_WORDING } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { timesOf } from '@fendles/core/events/eventTimes'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'

/** `venueName` is the venue as text. The event can have a saved place too. */
export function useEventPageActions(event: EventOnPage, venueName: string | null) {
  const client = useClient()
  const { now, zone } = useMoment()
  const { usualId } = useOfferedCalendars()
  const { create, change, move, remove } = useEventActions()
  return {
    move,

    async addNote(): Promise<void> {
      const { id, repeat } = event
      const scope = repeat ? await askWhichOccurrences() : 'this'
      if (scope === null) return
      if (!repeat) return openNewNote({ thingId: id })
      if (scope === 'all') return openNewNote({ thingId: repeat.seriesId })
      // A note about a single occurrence of a series needs a database row for that occurrence.
      const adding = client.write(ensureOccurrenceRow, repeat)
      if (await succeedsOrShowsError(adding)) openNewNote({ thingId: await adding })
    },

    async rename(typed: string, onNotSaved: () => void): Promise<void> {
      const name = typed.trim()
      if (name === event.name) return
      await change({ event, changes: { name }, did: 'Renamed', onNotSaved })
    },

    async changeWhen(span: WhenSpan): Promise<void> {
      const before = spanOfEvent(event, zone)
      if (before && sameSpan(span, before.span)) return
      const when = before ? whenOfEdit(span, before, zone) : whenOfSpan(span, zone)
      const openEnded = !when.allDay && when.endsAt === null
      const to = chipWording(span, dayKeyInZone(now, zone), openEnded).replace(/^Today/, 'today')
      const isMoved = before !== null && !hasSameStart(span, before.span)
      const becomesAllDay = before !== null && isWholeDay(span) && !isWholeDay(before.span)
      const did = receipt({
        did: isMoved ? 'Moved' : 'Set',
        to: becomesAllDay ? `${to}, ${ALL_DAY_WORDING}` : to,
      })
      await change({ event, changes: { when }, did })
    },

    async changeFendle(fendleId: FendleId | null): Promise<void> {
      const { fendle } = event
      if (fendleId === (fendle?.id ?? null)) return
      const named = await fendleNamer(client.db)
      const added = fendleId === null ? [] : [named(fendleId).name]
      const did = fendleChangeWording(added, fendle ? [fendle.name] : [])
      await change({ event, changes: { fendleId }, did })
    },

    async changePlace(placeId: ThingId | null): Promise<void> {
      const changes = placeId === null ? { placeId, location: null } : { placeId }
      await change({
        event,
        changes,
        did: receipt({ did: placeId ? 'Place set' : 'Place removed' }),
      })
    },

    /** Copying an occurrence of a series creates a single event. */
    async copy(): Promise<void> {
      const { name, placeId, fendle, startsAt } = event
      const creating = create({
        name: `${name} (copy)`,
        times: timesOf(event),
        placeId,
        location: venueName,
        fendleId: fendle?.id ?? null,
        // Only events with a date can be added to the phone's calendar.
        calendarId: (startsAt && usualId) || undefined,
      })
      if (!(await succeedsOrShowsError(creating))) return
      const id = await creating
      const open = { label: 'Open', onPress: () => openEvent({ id, repeat: null }) }
      showMessage({ kind: 'receipt', text: receipt({ did: 'Copied' }), action: open })
    },

    async deleteAndLeave(): Promise<void> {
      if (await remove(event)) leaveScreen(thingListAddress('event'))
    },
  }
}
