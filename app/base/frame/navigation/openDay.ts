import { openPage } from './openPage'

/** Opens the page of a day. */
export function openDay(day: string): void {
  openPage({ pathname: '/calendar/day/[day]', params: { day } })
}
