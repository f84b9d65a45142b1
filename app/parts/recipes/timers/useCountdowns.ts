import { appLog } from '@fendles/app/base/frame/appLog'
import type { TimerRecord } from '@fendles/client/recipes/timersRead'
import type { ClockReading } from '@fendles/core/recipes/records/recordContents'
import { useEffect, useState } from 'react'
import { readTimerClock, secondsLeftOf } from './timerClock'
import type { RecipeTimers } from './useRecipeTimers'

const TICK_MS = 500

type Countdowns = {
  sessionId: string | null
  now: string
  secondsLeft(timer: TimerRecord): number
}

/** How long the timers still take, as it changes; null for a moment at first. */
export function useCountdowns({ timers, sessionId }: RecipeTimers): Countdowns | null {
  const clock = useTimerClock(timers.some(({ content }) => content.state === 'running'))
  if (clock === null) return null
  const secondsLeft = ({ id, content }: TimerRecord) => secondsLeftOf(id, content, clock)
  return { sessionId, now: clock.wallTime, secondsLeft }
}

function useTimerClock(isCounting: boolean): ClockReading | null {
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
