import { shiftDay } from '@fendles/core/dates/dayKeys'
import type { HostInstance } from 'react-native'

/** In both views of the calendar, the ids of days look like "month-day-2026-12-31". */
const DAY = '-day-'

/** Moves the focus by a number of days from the focused day, or to `start` if no day has the focus. */
export function moveDayFocus(view: HostInstance | null, days: number, start: string): void {
  const focused = document.activeElement?.closest<HTMLElement>(`[data-testid*="${DAY}"]`)
  const day = focused?.dataset.testid?.split(DAY)[1]
  const next = `[data-testid$="${DAY}${day ? shiftDay(day, days) : start}"]`
  const element = view as unknown as HTMLElement | null
  element?.querySelector<HTMLElement>(next)?.focus()
}
