import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { dayInFront } from './dayInFront'

/** For the page of a day: while it shows, new tasks and events begin on that day. */
export function useStartOnDay(day: string): void {
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused) return
    dayInFront.set(day)
    return () => {
      if (dayInFront.get() === day) dayInFront.set(null)
    }
  }, [isFocused, day])
}
