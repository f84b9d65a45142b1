import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { dayInFront } from './dayInFront'

/** Call this on the page of a day, so that new tasks and events are on that day by default. */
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
