import { whenOfSpan } from '@fendles/app/base/dates/eventSpan'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import type { EventStart } from '@fendles/app/parts/capture/quickAddBox'
import { useOfferedCalendars } from '@fendles/app/parts/phone-calendar/useOfferedCalendars'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import { createEvent, type NewEvent } from '@fendles/client/writes/events/createEvent'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { eventTimesOf } from '@fendles/core/events/eventTimes'
import { receipt } from '@fendles/core/wording/receipt'
import { NewLine } from '../NewLine'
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

  async function save(submitted: EventDraft): Promise<void> {
    const { name, span, when } = readEventDraft(submitted, context)
    const times = eventTimesOf(whenOfSpan(span, zone), zone)
    if (name === null || times === null) throw new EventRuleError('That time could not be read.')
    const fendleId = fendle.chosen?.id
    const calendarId = calendarOf(submitted)
    await saveNewEvent(client, { name, times, fendleId, placeId: submitted.placeId, calendarId })
    showMessage({ kind: 'receipt', text: receipt({ did: 'Saved', detail: when }) })
  }

  return (
    <NewLine kind="event" line={line} reading={reading} onSave={save}>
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

async function saveNewEvent(client: LibraryClient, event: NewEvent): Promise<void> {
  await client.write(async (ctx: WriteContext) => {
    await createEvent(ctx, event)
    await eventDraftStore(client).removeStored(ctx)
  })
  if (event.calendarId) void requestCalendarRead('edit')
}
