import { useSegments } from 'expo-router'
import { useEffect, useState } from 'react'
import { createReadyWatch } from './createReadyWatch'
import { routePatternFromSegments } from './routePatternFromSegments'
import { usageEvents } from './usageEvents'

/** Reports how long a screen took to load its content. */
export function ScreenReady({ ready }: { ready: boolean }) {
  const screen = routePatternFromSegments(useSegments())
  const [check] = useState(() => createReadyWatch(Date.now()))
  useEffect(() => {
    const duration_ms = check(ready, Date.now())
    if (duration_ms !== null) usageEvents.track('screen_ready', { screen, duration_ms })
  }, [check, ready, screen])
  return null
}
