import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { openPage } from './openPage'

/**
 * Most occurrences of a repeating event aren't stored, so the event page computes them. `at`, the
 * start of the occurrence, tells the page which part of the series to compute.
 */
export function openEvent({ id, repeat }: Pick<CalendarEvent, 'id' | 'repeat'>): void {
  if (repeat === null || repeat.hasRow) {
    openPage({ pathname: '/thing/[id]', params: { id } })
    return
  }
  const { seriesId, occurrenceStart: at } = repeat
  openPage({ pathname: '/thing/[id]', params: { id: seriesId, date: id, at } })
}
