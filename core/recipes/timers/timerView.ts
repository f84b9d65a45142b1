import { secondsWording } from '../../wording/durationWording'
import { formatClock, spokenMoment } from '../../wording/formatClock'
import { recipeTimerCheckRemaining } from '../records/recipeTimers'
import type { RecipeTimer } from '../records/recordContents'
import type { StepTimer } from './stepTimerOf'
import type { TimerChange } from './timerChange'

export type TimerView = {
  tap: TimerChange
  /** "9:59" while running or paused, "Time’s up" when it rings, otherwise the duration. */
  text: string
  /** The text for screen readers, which would read "9:59" as a time of day. */
  spokenLabel: string
  mark: 'clock' | 'pause' | 'play' | 'restart' | 'bell'
  /** "check": the lower end of "8 to 10 minutes" has been reached. */
  tone: 'offered' | 'running' | 'check' | 'over'
  /** In the menu that opens with a long press. */
  more: TimerChange[]
}

/** The timer that can be started for a step. */
export function offeredTimerView({ seconds, upperSeconds }: StepTimer): TimerView {
  const text = timeRangeWording(seconds, upperSeconds)
  return { tap: 'start', text, spokenLabel: text, mark: 'clock', tone: 'offered', more: [] }
}

export function timerView(timer: RecipeTimer, secondsLeft: number): TimerView {
  const { state, durationSeconds, checkSeconds } = timer
  const whole = Math.ceil(secondsLeft)
  const [text, spokenLabel] = [formatClock(whole), spokenMoment(whole)]
  switch (state) {
    case 'ready':
    case 'expired':
    case 'canceled': {
      const length =
        checkSeconds === undefined
          ? secondsWording(durationSeconds)
          : timeRangeWording(checkSeconds, durationSeconds)
      const [tap, mark] = state === 'ready' ? (['start', 'clock'] as const) : RESTART
      return { tap, text: length, spokenLabel: length, mark, tone: 'offered', more: [] }
    }
    case 'paused':
      return { tap: 'resume', text, spokenLabel, mark: 'play', tone: 'offered', more: MORE }
    case 'running': {
      if (secondsLeft <= 0) {
        const more: TimerChange[] = ['add_minute', 'restart']
        const over = 'Time’s up'
        return { tap: 'done', text: over, spokenLabel: over, mark: 'bell', tone: 'over', more }
      }
      const isCheckDue =
        checkSeconds !== undefined && recipeTimerCheckRemaining(timer, secondsLeft) === null
      const tone = isCheckDue ? 'check' : 'running'
      return { tap: 'pause', text, spokenLabel, mark: 'pause', tone, more: MORE }
    }
  }
}

const RESTART = ['restart', 'restart'] as const
const MORE: TimerChange[] = ['done', 'add_minute', 'restart', 'cancel']

/** "8–10 min", "45 min – 1h" */
function timeRangeWording(seconds: number, upperSeconds: number | null): string {
  if (upperSeconds === null || upperSeconds <= seconds) return secondsWording(seconds)
  const [from, to] = [secondsWording(seconds), secondsWording(upperSeconds)]
  const unit = / \w+$/.exec(to)?.[0] ?? ''
  const isOneUnit = unit !== '' && /^\d+ \w+$/.test(to) && from.endsWith(unit)
  return isOneUnit ? `${from.slice(0, -unit.length)}–${to}` : `${from} – ${to}`
}
