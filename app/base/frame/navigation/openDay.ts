import { router } from 'expo-router'

/** Goes to the page of a day, by its key. */
export function openDay(day: string): void {
  router.push({ pathname: '/calendar/day/[day]', params: { day } })
}
