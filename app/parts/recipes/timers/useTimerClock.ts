import type { ClockReading } from '@fendles/core/recipes/records/recordContents'
import { useEffect, useState } from 'react'
import { appLog } from '../../../base/frame/appLog'
import { readTimerClock } from './timerClock'

const TICK_MS = 500

/** The time by which a timer counts down; null for a moment at first. */
export function useTimerClock(isCounting: boolean): ClockReading | null {
  const [clock, setClock] = useState<ClockReading | null>(null)
  useEffect(() => {
    let isOver = false
    const read = () =>
      readTimerClock().then(
        (next) => {
          if (!isOver) setClock(next)
        },
        (error) => appLog.warn('timers.clock', { cause: String(error) }),
      )
    void read()
    const ticking = isCounting ? setInterval(read, TICK_MS) : undefined
    return () => {
      isOver = true
      clearInterval(ticking)
    }
  }, [isCounting])
  return clock
}
