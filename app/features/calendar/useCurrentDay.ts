import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { useEffect, useRef, useState } from 'react'
import type { Moved } from './calendarView'
import { sameDayOfMonth } from './month/monthList'

/** How long a view must rest on another day or month before the current day changes. */
const SETTLE_MS = 150

/** The maximum duration of scrolling to a chosen day. */
export const MAX_GLIDE_MS = 1000

/**
 * The calendar's current day, which all its views share. If the person scrolled to it, `scrolledView` is the view that
 * they scrolled, and only the other views have to follow.
 */
export function useCurrentDay<View extends string>(todayKey: string) {
  const [month, setMonth] = useState(monthKeyOfDay(todayKey))
  const [current, setCurrent] = useState<{ day: string; scrolledView: View | null }>({
    day: todayKey,
    scrolledView: null,
  })
  const [dayRequest, setDayRequest] = useState({ day: todayKey })
  // The day to return to after scrolling past shorter months. Otherwise the 31st would become the 30th for good.
  const dayOfMonth = useRef(Number(todayKey.slice(8)))
  const settleTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const glidesUntil = useRef(0)
  useEffect(() => () => clearTimeout(settleTimer.current), [])

  return {
    /** The month that is currently visible, for the title. */
    month,
    ...current,
    dayRequest,
    onMove(view: View, to: Moved) {
      setMonth(to.month)
      clearTimeout(settleTimer.current)
      // While a view glides to a chosen day, wait until it arrives, so that no day on the way
      // becomes the current day.
      const isOnTheWay = to.month !== monthKeyOfDay(dayRequest.day)
      const glide = isOnTheWay ? Math.max(0, glidesUntil.current - Date.now()) : 0
      if (to.day !== undefined) dayOfMonth.current = Number(to.day.slice(8))
      const day = to.day ?? sameDayOfMonth(to.month, dayOfMonth.current)
      settleTimer.current = setTimeout(setCurrent, glide + SETTLE_MS, { day, scrolledView: view })
    },
    goTo(day: string) {
      clearTimeout(settleTimer.current)
      glidesUntil.current = Date.now() + MAX_GLIDE_MS
      dayOfMonth.current = Number(day.slice(8))
      setMonth(monthKeyOfDay(day))
      setCurrent({ day, scrolledView: null })
      setDayRequest({ day })
    },
  }
}
