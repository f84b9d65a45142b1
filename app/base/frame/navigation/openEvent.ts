import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { openPage } from './openPage'

/**
 * Most dates of a series have no row of their own, so the page has to compute them. It searches near `at`, the last
 * known start of the date, in case the series has been moved since.
 */
export function openEvent({ id, repeat }: Pick<CalendarEvent, 'id' | 'repeat'>): void {
  if (repeat === null || repeat.hasRow) {
    openPage({ pathname: '/thing/[id]', params: { id } })
    return
  }
  const { seriesId, occurrenceStart: at } = repeat
  openPage({ pathname: '/thing/[id]', params: { id: seriesId, date: id, at } })
}
