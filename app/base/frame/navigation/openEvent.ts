import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { openPage } from './openPage'

/**
 * Goes to the page of an event. A date without a row of its own is found by its series: `at` says
 * where to look first, as the series may move.
 */
export function openEvent({ id, repeat }: Pick<CalendarEvent, 'id' | 'repeat'>): void {
  if (repeat === null || repeat.hasRow) {
    openPage({ pathname: '/thing/[id]', params: { id } })
    return
  }
  const { seriesId, occurrenceStart: at } = repeat
  openPage({ pathname: '/thing/[id]', params: { id: seriesId, date: id, at } })
}
