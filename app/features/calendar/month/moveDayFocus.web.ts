import { shiftDay } from '@fendles/core/dates/dayKeys'
import type { HostInstance } from 'react-native'

const CELL = 'month-day-'

/** Moves the focus by a number of days from the focused day, or to `start` if no day has the focus. */
export function moveDayFocus(months: HostInstance | null, days: number, start: string): void {
  const focusedCell = document.activeElement?.closest<HTMLElement>(`[data-testid^=${CELL}]`)
  const day = focusedCell?.dataset.testid?.slice(CELL.length)
  const next = `[data-testid="${CELL}${day ? shiftDay(day, days) : start}"]`
  const element = months as unknown as HTMLElement | null
  element?.querySelector<HTMLElement>(next)?.focus()
}
