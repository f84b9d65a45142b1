import { useSegments } from 'expo-router'
import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { createScreenTimer, type ScreenVisit } from './createScreenTimer'
import { routePatternFromSegments } from './routePatternFromSegments'
import { usageEvents } from './usageEvents'

/** Reports which screens are opened and for how long. */
export function ScreenTracker() {
  const screen = routePatternFromSegments(useSegments())
  const [timer] = useState(createScreenTimer)

  useEffect(() => {
    tellVisit(timer.enter(screen, Date.now()))
    usageEvents.trackScreen(screen)
  }, [timer, screen])

  useEffect(() => {
    const changes = AppState.addEventListener('change', (state) => {
      if (state === 'active') timer.resume(Date.now())
      else tellVisit(timer.pause(Date.now()))
    })
    return () => changes.remove()
  }, [timer])

  return null
}

function tellVisit(visit: ScreenVisit | null): void {
  if (visit) usageEvents.track('screen_left', visit)
}
