import { spanOfEvent } from '@fendles/app/base/dates/eventSpan'
import { useMoment } from '@fendles/app/base/dates/useMoment'
import { DEFAULT_START_MINUTE, timedSpan } from '@fendles/app/base/dates/whenSpan'
import { pageLineWording, spokenSpan } from '@fendles/app/base/dates/whenWording'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import { useEventDetails } from '@fendles/app/parts/events/eventDetails'
import type { EventOnPage } from '@fendles/app/parts/events/eventOnPage'
import { EventWhenSheet } from '@fendles/app/parts/events/when/EventWhenSheet'
import { ChooseOneFendleSheet } from '@fendles/app/parts/fendles/picker/ChooseOneFendleSheet'
import { PlacePicker } from '@fendles/app/parts/places/PlacePicker'
import { RenameThingSheet } from '@fendles/app/parts/things/RenameThingSheet'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { savedLine } from '@fendles/app/parts/things/thingBase'
import { useThing } from '@fendles/app/parts/things/useThing'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { MoveEventSheet } from '../MoveEventSheet'
import { EventExtrasBand } from './EventExtrasBand'
import { EventFacts } from './EventFacts'
import { EventHead } from './EventHead'
import { EventNotes } from './EventNotes'
import { eventExtras } from './eventExtras'
import { useEventPageActions } from './eventPageActions'

type Sheet = 'rename' | 'day' | 'time' | 'move' | 'place' | 'fendle'

type Props = {
  event: EventOnPage
  /**
   * The page that was opened. If `event` is one occurrence of a repeating event, this can be the
   * page of the whole series.
   */
  page: ThingOnPage
}

export function EventDocument({ event, page: openedPage }: Props) {
  const page = useThing(event.id).data ?? openedPage
  const moment = useMoment()
  const { zone } = moment
  const today = dayKeyInZone(moment.now, zone)
  const { data: details } = useEventDetails(event)
  const actions = useEventPageActions(event, details.venueName)
  const [sheet, setSheet] = useState<Sheet | null>(null)
  /** A typed name that couldn't be saved. The sheet opens again with it. */
  const [unsavedName, setUnsavedName] = useState<string | null>(null)
  function close(): void {
    setSheet(null)
    setUnsavedName(null)
  }
  const afterMenu = (next: Sheet) => () => afterSheetDismissed(() => setSheet(next))
  const closeThen =
    <Chosen extends unknown[]>(act: (...chosen: Chosen) => Promise<unknown>) =>
    (...chosen: Chosen) => {
      close()
      void act(...chosen)
    }
  function rename(name: string): void {
    close()
    void actions.rename(name, () => {
      setUnsavedName(name)
      afterMenu('rename')()
    })
  }
  const isReadOnly = event.from?.readOnly === true
  const { placeId, placeName } = event
  const openPlace = placeId ? () => openThing({ thingId: placeId, kind: 'place' }) : undefined
  const choosePlace = () => setSheet('place')
  const askAboutPlace = () =>
    showActionMenu([
      ...(openPlace ? [{ label: `Open ${placeName}`, run: openPlace }] : []),
      { label: 'Another place', run: choosePlace },
      { label: 'No place', run: () => actions.changePlace(null) },
    ])
  const changePlace = placeId || details.venueName ? askAboutPlace : choosePlace
  const when = spanOfEvent(event, zone)

  const changes = [
    { id: 'rename', label: 'Rename', onPress: afterMenu('rename') },
    ...(isDated(event)
      ? [{ id: 'moveToDay', label: 'Move to another day', onPress: afterMenu('move') }]
      : []),
  ]
  const saved = savedLine(openedPage.thing.createdAt, moment)
  return (
    <ThingDocument
      page={page}
      onAddNote={actions.addNote}
      menu={{
        beforeDelete: [
          ...(isReadOnly ? [] : changes),
          { id: 'copy', label: 'Make a copy', onPress: () => void actions.copy() },
        ],
        instead: {
          // The menu doesn't offer to change the fendle, because the page has a row for that.
          moveTo: null,
          delete: isReadOnly
            ? null
            : () => afterSheetDismissed(() => void actions.deleteAndLeave()),
        },
      }}
    >
      <EventHead
        event={event}
        state={page.thing.state}
        when={when ? pageLineWording(when.span, today, when.openEnded) : 'No date yet'}
        repeats={event.repeat !== null}
        spokenWhen={when ? spokenSpan(when.span, today, when.openEnded) : 'No date yet'}
        onRename={isReadOnly ? undefined : () => setSheet('rename')}
      />
      <EventFacts
        event={event}
        when={when}
        today={today}
        venueName={details.venueName}
        onChange={isReadOnly ? undefined : setSheet}
        onPlace={isReadOnly ? openPlace : changePlace}
        onChangeFendle={() => setSheet('fendle')}
      />
      <EventExtrasBand extras={eventExtras(details)} />
      <EventNotes eventId={page.thing.thingId} notes={details.notes} />
      {saved && <DocumentFootnote text={saved} />}
      <RenameThingSheet
        visible={sheet === 'rename'}
        name={unsavedName ?? event.name}
        onSave={rename}
        onClose={close}
      />
      <EventWhenSheet
        visible={sheet === 'day' || sheet === 'time'}
        span={when?.span ?? timedSpan(today, DEFAULT_START_MINUTE)}
        focus={sheet === 'time' ? 'time' : 'day'}
        onDone={closeThen(actions.changeWhen)}
        onClose={close}
      />
      <MoveEventSheet
        event={sheet === 'move' && isDated(event) ? event : null}
        onPick={closeThen(actions.move)}
        onClose={close}
      />
      <PlacePicker
        visible={sheet === 'place'}
        onPick={closeThen(actions.changePlace)}
        onClose={close}
      />
      <ChooseOneFendleSheet
        visible={sheet === 'fendle'}
        currentId={event.fendle?.id ?? null}
        onPick={closeThen(actions.changeFendle)}
        onClose={close}
      />
    </ThingDocument>
  )
}

function isDated(event: EventOnPage): event is CalendarEvent {
  return event.startsAt !== null
}
