import type { EventSpan } from '@fendles/app/base/dates/eventSpan'
import { dayRowValue, timeRowWording } from '@fendles/app/base/dates/whenWording'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import type { EventOnPage } from '@fendles/app/parts/events/eventOnPage'
import { FactRow } from './FactRow'

type Props = {
  event: EventOnPage
  when: EventSpan | null
  today: string
  /** The name of the venue as text. Only shown if the event has no saved place. */
  venueName: string | null
  onChange?(field: 'day' | 'time'): void
  /**
   * Lets the person change the event's place. For a read-only event, opens the page of its saved
   * place instead, or is undefined if it has none.
   */
  onPlace?(): void
  onChangeFendle(): void
}

export function EventFacts(props: Props) {
  const { event, when, today, venueName, onChange, onPlace, onChangeFendle } = props
  const { placeName, fendle } = event
  const changing = (field: 'day' | 'time') => onChange && (() => onChange(field))
  return (
    <DocumentBand testID="event-facts">
      {when && (
        <>
          <FactRow
            label="Day"
            value={dayRowValue(when.span, today)}
            onPress={changing('day')}
            testID="event-day"
          />
          <FactRow
            label="Time"
            value={timeRowWording(when.span, today, when.openEnded)}
            onPress={changing('time')}
            testID="event-time"
          />
        </>
      )}
      {!when && onChange && (
        <FactRow label="Add a date" isOffer onPress={changing('day')} testID="event-add-date" />
      )}
      {placeName && (
        <FactRow label="Place" value={placeName} onPress={onPlace} testID="event-place" />
      )}
      {!placeName && venueName && (
        <FactRow
          label="Place"
          value={venueName}
          spokenLabel={`Venue, ${venueName}`}
          onPress={onPlace}
          testID="event-venue"
        />
      )}
      {!placeName && !venueName && onPlace && (
        <FactRow label="Add a place" isOffer onPress={onPlace} testID="event-add-place" />
      )}
      <FactRow
        label="Fendle"
        value={fendle?.name ?? 'None'}
        onPress={onChangeFendle}
        testID="event-fendle"
      />
    </DocumentBand>
  )
}
