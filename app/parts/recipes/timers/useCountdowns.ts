import { appLog } from '@fendles/app/base/frame/appLog'
import type { TimerRecord } from '@fendles/client/recipes/timersRead'
import type { ClockReading } from '@fendles/core/recipes/records/recordContents'
import { useEffect, useState } from 'react'
import { readTimerClock, secondsLeftOf } from './timerClock'
import type { RecipeTimers } from './useRecipeTimers'

const TICK_MS = 500

type Countdowns = {
  now: string
  secondsLeft(timer: TimerRecord): number
}

/** Null until the clock has been read. */
export function useCountdowns({ timers }: RecipeTimers): Countdowns | null {
  const isCounting = timers.some(({ content }) => content.state === 'running')
  const reading = useTimerClock(isCounting)
  if (reading === null) return null
  const { clock } = reading
  // While no timer runs, the clock is read only once. `secondsLeftOf` counts from the first
  // reading it gets. If it got that old one, a timer started later would end too early.
  const isOld = isCounting && !reading.isCounting
  const secondsLeft = ({ id, content }: TimerRecord) =>
    isOld ? content.remainingSeconds : secondsLeftOf(id, content, clock)
  return { now: clock.wallTime, secondsLeft }
}

type Reading = { clock: ClockReading; isCounting: boolean }

function useTimerClock(isCounting: boolean): Reading | null {
  const [reading, setReading] = useState<Reading | null>(null)
  useEffect(() => {
    let isOver = false
    const read = () =>
      readTimerClock().then(
        (clock) => {
          if (!isOver) setReading({ clock, isCounting })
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
  return reading
}
