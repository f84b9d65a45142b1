import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { callAt, clockNow, nextChangeAt } from '../platform/clock/clock'

/**
 * Rerenders when one of `times` is reached, at midnight in the zone `midnightIn`, and when the app returns to the
 * foreground.
 */
export function useNow(
  times: readonly number[],
  { midnightIn }: { midnightIn?: string } = {},
): number {
  const [now, setNow] = useState(clockNow)
  const change = nextChangeAt(now, times, midnightIn)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `now` restarts timers that end early.
  useEffect(() => (change === null ? undefined : callAt(change, setNow)), [change, now])

  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') setNow(clockNow())
    })
    return () => subscription.remove()
  }, [])

  return now
}
