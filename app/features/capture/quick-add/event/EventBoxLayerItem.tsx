import { spanOfEvent, whenOfSpan } from '@fendles/app/base/dates/eventSpan'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { chipWording } from '@fendles/app/base/dates/whenWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import type { EventStart } from '@fendles/app/parts/capture/quickAddBox'
import { useOfferedCalendars } from '@fendles/app/parts/phone-calendar/useOfferedCalendars'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import { createEvent } from '@fendles/client/writes/events/createEvent'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import { type AddedEvent, saveAdded } from '@fendles/client/writes/unfinishedEdits'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { eventTimesOf } from '@fendles/core/events/eventTimes'
import { receipt } from '@fendles/core/wording/receipt'
import { NewLine } from '../NewLine'
import { useAnnouncedDay } from '../useAnnouncedDay'
import { useLineBox } from '../useLineBox'
import { EventChips } from './EventChips'
import { type EventDraft, readEventDraft } from './eventDraft'
import { eventDraftStore } from './eventDraftStore'
import { useEventFendle } from './useEventFendle'

export function EventBoxLayerItem({ boxKey, start }: { boxKey: number; start: EventStart }) {
  const client = useClient()
  const zone = useActiveTimezone()
  const line = useLineBox<EventDraft>({
    boxKey,
    store: eventDraftStore(client),
    object: 'that event',
    whyRefused: (error) => (error instanceof EventRuleError ? error.message : null),
  })
  const { draft, change } = line
  const fendle = useEventFendle(draft)
  const { calendars, usualId } = useOfferedCalendars()
  const calendarOf = ({ calendarId = usualId }: EventDraft) =>
    calendars.find(({ id }) => id === calendarId)?.id
  const today = dayKeyInZone(useToday(zone), zone)
  const context = { today, zone, start }
  const reading = readEventDraft(draft, context)
  const saysWhen = reading.lit.length > 0 || reading.saysRepeat
  // Events don't repeat.
  useAnnouncedDay(saysWhen ? reading.when : null, { ...reading, repeat: null })

  function addedBy(submitted: EventDraft, lineId: string): AddedEvent {
    const { name, span } = readEventDraft(submitted, context)
    const times = eventTimesOf(whenOfSpan(span, zone), zone)
    if (times === null) throw new EventRuleError('That time could not be read.')
    const event = {
      times,
      placeId: submitted.placeId,
      fendleId: fendle.id,
      calendarId: calendarOf(submitted),
    }
    return { kind: 'added event', lineId, text: name ?? '', event }
  }

  async function save(added: AddedEvent): Promise<void> {
    await saveAdded(client, added, (ctx) => createEvent(ctx, { ...added.event, name: added.text }))
    if (added.event.calendarId) void requestCalendarRead('edit')
    // Not the time as typed: when the clocks go forward, 2:30 doesn't exist and becomes 3:30.
    const saved = spanOfEvent(added.event.times, zone)
    const detail = saved ? chipWording(saved.span, today) : undefined
    showMessage({ kind: 'receipt', text: receipt({ did: 'Saved', detail }) })
  }

  return (
    <NewLine kind="event" line={line} reading={reading} saving={{ addedBy, save }}>
      <EventChips
        draft={draft}
        reading={reading}
        context={context}
        fendle={fendle}
        calendars={calendars}
        calendarId={calendarOf(draft) ?? null}
        onChange={change}
      />
    </NewLine>
  )
}
