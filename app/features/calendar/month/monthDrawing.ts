import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import type { CalendarDays } from '../calendarDays'
import type { StepHeights } from './monthZoom'
import type { ZoomedRows } from './useMonthZoom'
import type { LineHeights } from './weekLayout'

/** What every row of the month view needs to draw itself. */
export type MonthDrawing = {
  days: CalendarDays
  todayKey: string
  zone: string
  heights: StepHeights
  nameHeight: number
  lines: LineHeights
  zoomed: ZoomedRows
  breath: Breath
}
