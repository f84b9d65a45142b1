import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { timesOf } from '@fendles/core/events/eventTimes'
import type { FendleId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { spanOfEvent, whenOfEdit, whenOfSpan } from '../../../base/dates/eventSpan'
import { useMoment } from '../../../base/dates/useMoment'
import { sameSpan, timedSpan, type WhenSpan } from '../../../base/dates/whenSpan'
import { chipWording, pageLineWording, spokenSpan } from '../../../base/dates/whenWording'
import { showMessage } from '../../../base/frame/appMessage'
import { leaveScreen } from '../../../base/frame/navigation/leaveScreen'
import { openEvent } from '../../../base/frame/navigation/openEvent'
import { thingListAddress } from '../../../base/frame/navigation/openThingList'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { DocumentFootnote } from '../../../parts/documents/DocumentFootnote'
import { useEventActions } from '../../../parts/events/eventActions'
import { useEventDetails } from '../../../parts/events/eventDetails'
import type { EventOnPage } from '../../../parts/events/eventOnPage'
import { EventWhenSheet } from '../../../parts/events/when/EventWhenSheet'
import { FendlePickerSheet } from '../../../parts/fendles/picker/FendlePickerSheet'
import { useOfferedCalendars } from '../../../parts/phone-calendar/useOfferedCalendars'
import { RenameThingSheet } from '../../../parts/things/RenameThingSheet'
import { ThingDocument } from '../../../parts/things/ThingDocument'
import { savedLine } from '../../../parts/things/thingBase'
import { MoveEventSheet } from '../MoveEventSheet'
import { EventExtrasBand } from './EventExtrasBand'
import { EventFacts } from './EventFacts'
import { EventHead } from './EventHead'
import { EventNotes } from './EventNotes'
import { eventExtras } from './eventExtras'

type Sheet = 'rename' | 'day' | 'time' | 'move' | 'fendle'

const DEFAULT_START_MINUTE = 540

/** All that is known of an event, with what can be done with it. */
export function EventDocument({ event, page }: { event: EventOnPage; page: ThingOnPage }) {
  const moment = useMoment()
  const { zone } = moment
  const today = dayKeyInZone(moment.now, zone)
  const { data: details } = useEventDetails(event)
  const { create, change, move, remove } = useEventActions()
  const { usualId } = useOfferedCalendars()
  const [sheet, setSheet] = useState<Sheet | null>(null)
  const close = () => setSheet(null)
  const afterMenu = (next: Sheet) => () => afterSheetDismissed(() => setSheet(next))
  const isReadOnly = event.from?.readOnly === true
  const when = spanOfEvent(event, zone)

  function rename(typed: string): void {
    close()
    const name = typed.trim()
    if (name !== event.name) void change({ event, changes: { name }, did: 'Renamed' })
  }

  function changeWhen(span: WhenSpan): void {
    close()
    if (when && sameSpan(span, when.span)) return
    const changes = { when: when ? whenOfEdit(span, when, zone) : whenOfSpan(span, zone) }
    const did = receipt({ did: when ? 'Moved' : 'Set', to: chipWording(span, today) })
    void change({ event, changes, did })
  }

  function changeFendle(fendleId: FendleId | null): void {
    close()
    if (fendleId === (event.fendle?.id ?? null)) return
    void change({ event, changes: { fendleId }, did: 'Fendle changed' })
  }

  async function copy(): Promise<void> {
    const { name, placeId, fendle } = event
    const creating = create({
      name: `${name} (copy)`,
      times: timesOf(event),
      placeId,
      location: details.venueName,
      fendleId: fendle?.id ?? null,
      calendarId: (event.startsAt && usualId) || undefined,
    })
    if (!(await succeedsOrTells(creating))) return
    const id = await creating
    const open = { label: 'Open', onPress: () => openEvent({ id, repeat: null }) }
    showMessage({ kind: 'receipt', text: receipt({ did: 'Copied' }), action: open })
  }

  async function leaveOnceDeleted(): Promise<void> {
    if (await remove(event)) leaveScreen(thingListAddress('event'))
  }

  const changes = [
    { id: 'rename', label: 'Rename', onPress: afterMenu('rename') },
    ...(isDated(event)
      ? [{ id: 'moveToDay', label: 'Move to another day', onPress: afterMenu('move') }]
      : []),
  ]
  const saved = savedLine(page.thing.createdAt, moment)
  return (
    <ThingDocument
      page={page}
      menu={{
        beforeDelete: [
          ...(isReadOnly ? [] : changes),
          { id: 'copy', label: 'Make a copy', onPress: () => void copy() },
        ],
        instead: {
          // It has a row of its own on the page.
          moveTo: null,
          delete: isReadOnly ? null : () => afterSheetDismissed(() => void leaveOnceDeleted()),
        },
      }}
    >
      <EventHead
        event={event}
        state={page.thing.state}
        when={when ? pageLineWording(when.span, today, when.openEnded) : 'No date yet'}
        spokenWhen={when ? spokenSpan(when.span, today, when.openEnded) : 'No date yet'}
        onRename={isReadOnly ? undefined : () => setSheet('rename')}
      />
      <EventFacts
        event={event}
        when={when}
        today={today}
        venueName={details.venueName}
        onChange={isReadOnly ? undefined : setSheet}
        onChangeFendle={() => setSheet('fendle')}
      />
      <EventExtrasBand extras={eventExtras(details)} />
      <EventNotes eventId={page.thing.thingId} notes={details.notes} />
      {saved && <DocumentFootnote text={saved} />}
      <RenameThingSheet
        visible={sheet === 'rename'}
        name={event.name}
        onSave={rename}
        onClose={close}
      />
      <EventWhenSheet
        visible={sheet === 'day' || sheet === 'time'}
        span={when?.span ?? timedSpan(today, DEFAULT_START_MINUTE)}
        focus={sheet === 'time' ? 'time' : 'day'}
        onDone={changeWhen}
        onClose={close}
      />
      <MoveEventSheet
        event={sheet === 'move' && isDated(event) ? event : null}
        onPick={(moved, day) => {
          close()
          void move(moved, day)
        }}
        onClose={close}
      />
      <FendlePickerSheet
        visible={sheet === 'fendle'}
        noteId={null}
        currentIds={event.fendle ? [event.fendle.id] : []}
        countedKind="event"
        mode={{ kind: 'one', onPick: changeFendle }}
        onClose={close}
      />
    </ThingDocument>
  )
}

function isDated(event: EventOnPage): event is CalendarEvent {
  return event.startsAt !== null
}
