import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { useEffect, useRef, useState } from 'react'
import type { Moved } from './calendarView'
import { sameDayOfMonth } from './month/monthList'

/** A month is where the calendar is once it has stayed at the top for so long. */
const REST_MS = 150

/** A view may glide for so long to the day that was asked for. */
export const GLIDE_MS = 1000

/** Where in time the calendar is. All its views share it, each under its name. */
export function useCalendarPlace<View extends string>(todayKey: string) {
  const [month, setMonth] = useState(monthKeyOfDay(todayKey))
  const [at, setAt] = useState<{ day: string; broughtBy: View | null }>({
    day: todayKey,
    broughtBy: null,
  })
  const [asked, setAsked] = useState({ day: todayKey })
  // Through all months that one scrolls past, also the short ones.
  const dayOfMonth = useRef(Number(todayKey.slice(8)))
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  const glidesUntil = useRef(0)
  useEffect(() => () => clearTimeout(rest.current), [])

  return {
    /** In view now, for the title. */
    month,
    ...at,
    asked,
    onMove(view: View, to: Moved) {
      setMonth(to.month)
      clearTimeout(rest.current)
      // Whoever changes the view meanwhile wants to be where they asked for, not at a month on the way.
      const isOnTheWay = to.month !== monthKeyOfDay(asked.day)
      const glide = isOnTheWay ? Math.max(0, glidesUntil.current - Date.now()) : 0
      if (to.day !== undefined) dayOfMonth.current = Number(to.day.slice(8))
      const day = to.day ?? sameDayOfMonth(to.month, dayOfMonth.current)
      rest.current = setTimeout(setAt, glide + REST_MS, { day, broughtBy: view })
    },
    goTo(day: string) {
      clearTimeout(rest.current)
      glidesUntil.current = Date.now() + GLIDE_MS
      dayOfMonth.current = Number(day.slice(8))
      setMonth(monthKeyOfDay(day))
      setAt({ day, broughtBy: null })
      setAsked({ day })
    },
  }
}
