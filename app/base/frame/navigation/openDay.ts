import { openPage } from './openPage'

export function openDay(day: string): void {
  openPage({ pathname: '/calendar/day/[day]', params: { day } })
}
