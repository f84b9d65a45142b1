import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { openPage } from './openPage'

/**
 * Opens the page of an event. If a date of a series has no row of its own, `at` says where to find it, because the
 * series may have moved.
 */
export function openEvent({ id, repeat }: Pick<CalendarEvent, 'id' | 'repeat'>): void {
  if (repeat === null || repeat.hasRow) {
    openPage({ pathname: '/thing/[id]', params: { id } })
    return
  }
  const { seriesId, occurrenceStart: at } = repeat
  openPage({ pathname: '/thing/[id]', params: { id: seriesId, date: id, at } })
}
