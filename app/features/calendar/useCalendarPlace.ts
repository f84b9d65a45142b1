import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { useEffect, useRef, useState } from 'react'
import { sameDayOfMonth } from './month/monthList'

/** A month is where the calendar is once it has stayed at the top for so long. */
const REST_MS = 150

/** Where in time the calendar is. All its views share it. */
export function useCalendarPlace(todayKey: string) {
  const [month, setMonth] = useState(monthKeyOfDay(todayKey))
  const [day, setDay] = useState(todayKey)
  const [asked, setAsked] = useState({ day: todayKey })
  // Through all months that one scrolls past, also the short ones.
  const dayOfMonth = useRef(Number(todayKey.slice(8)))
  const rest = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(rest.current), [])

  return {
    /** In view now, for the title. */
    month,
    day,
    asked,
    onMove(place: { month: string; day?: string }) {
      setMonth(place.month)
      clearTimeout(rest.current)
      if (place.day !== undefined) dayOfMonth.current = Number(place.day.slice(8))
      const next = place.day ?? sameDayOfMonth(place.month, dayOfMonth.current)
      rest.current = setTimeout(setDay, REST_MS, next)
    },
    goTo(next: string) {
      clearTimeout(rest.current)
      dayOfMonth.current = Number(next.slice(8))
      setMonth(monthKeyOfDay(next))
      setDay(next)
      setAsked({ day: next })
    },
  }
}
