import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { thingListAddress } from '@fendles/app/base/frame/navigation/openThingList'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { WorkingView } from '@fendles/app/base/library/WorkingView'
import { DocumentScreen } from '@fendles/app/parts/documents/DocumentScreen'
import { useEvent } from '@fendles/app/parts/events/calendarReads'
import type { EventAddress } from '@fendles/app/parts/events/eventOnPage'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { CalendarIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { EventDocument } from './EventDocument'

const EVENTS = thingListAddress('event')

/**
 * For a repeating event, the address can name one occurrence. Otherwise the page shows the current
 * or next occurrence, or the first one if the series is over.
 */
export function EventPage({ page }: { page: ThingOnPage }) {
  const { date, at } = useLocalSearchParams<{ date?: ThingId; at?: string }>()
  const eventId = page.thing.thingId
  const [shownOccurrence, setShownOccurrence] = useState<EventAddress | null>(null)
  /** Used as a key, so that deleting the shown occurrence closes its open sheets. */
  const [deletedCount, setDeletedCount] = useState(0)
  const address = shownOccurrence ?? {
    eventId,
    occurrenceId: date || undefined,
    at: at || undefined,
  }
  const { data: event, isFetched, isError, refetch } = useEvent(address)
  // Keep showing this occurrence, even if it is moved or over.
  if (!shownOccurrence && event?.repeat) {
    setShownOccurrence({ eventId, occurrenceId: event.id, at: event.repeat.occurrenceStart })
  }
  // The shown occurrence was deleted. If the address names no occurrence, the next one is shown.
  if (shownOccurrence && isFetched && !event) {
    setShownOccurrence(null)
    setDeletedCount(deletedCount + 1)
  }
  if (event) return <EventDocument key={deletedCount} event={event} page={page} />
  return (
    <DocumentScreen title="" back={EVENTS} testID="thing-page">
      {!isFetched && !isError && (
        <PlaceholderOrTrouble>
          <WorkingView phrase="Loading this event" />
        </PlaceholderOrTrouble>
      )}
      {isError && <CouldNotRead glyph={CalendarIcon} object="that event" onRetry={refetch} />}
      {isFetched && (
        <EmptyState
          announce
          glyph={CalendarIcon}
          headline="This event was deleted"
          line={page.notes.length > 0 ? 'Its notes are kept.' : undefined}
          action={{ label: 'Go back', onPress: () => leaveScreen(EVENTS) }}
        />
      )}
    </DocumentScreen>
  )
}
