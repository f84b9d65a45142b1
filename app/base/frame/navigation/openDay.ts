import { openPage } from './openPage'

/** Goes to the page of a day, by its key. */
export function openDay(day: string): void {
  openPage({ pathname: '/calendar/day/[day]', params: { day } })
}
