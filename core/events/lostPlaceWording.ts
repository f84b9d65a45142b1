import { count } from '../wording/count'

/** What happens to the events at a place that is deleted. Null if there are none. */
export function lostPlaceWording(events: number): string | null {
  if (events === 0) return null
  return events === 1 ? '1 event loses its place.' : `${count(events, 'event')} lose their place.`
}
