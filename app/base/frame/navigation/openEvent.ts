import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { openPage } from './openPage'

/**
 * Most dates of a series aren't stored, so the page computes them from the series. `at` tells it where in the series to
 * look for the date.
 */
export function openEvent({ id, repeat }: Pick<CalendarEvent, 'id' | 'repeat'>): void {
  if (repeat === null || repeat.hasRow) {
    openPage({ pathname: '/thing/[id]', params: { id } })
    return
  }
  const { seriesId, occurrenceStart: at } = repeat
  openPage({ pathname: '/thing/[id]', params: { id: seriesId, date: id, at } })
}
