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
  mark: 'clock' | 'pause' | 'play' | 'bell'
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

/** A timer that is running, paused or ringing. */
export function timerView(timer: RecipeTimer, secondsLeft: number): TimerView {
  const whole = Math.ceil(secondsLeft)
  const [text, spokenLabel] = [formatClock(whole), spokenMoment(whole)]
  if (timer.state === 'paused') {
    return { tap: 'resume', text, spokenLabel, mark: 'play', tone: 'offered', more: MORE }
  }
  if (secondsLeft <= 0) {
    const more: TimerChange[] = ['add_minute', 'restart']
    const over = 'Time’s up'
    return { tap: 'done', text: over, spokenLabel: over, mark: 'bell', tone: 'over', more }
  }
  const isCheckDue =
    timer.checkSeconds !== undefined && recipeTimerCheckRemaining(timer, secondsLeft) === null
  const tone = isCheckDue ? 'check' : 'running'
  return { tap: 'pause', text, spokenLabel, mark: 'pause', tone, more: MORE }
}

const MORE: TimerChange[] = ['done', 'add_minute', 'restart', 'cancel']

/** "8–10 min", "45 min – 1h" */
function timeRangeWording(seconds: number, upperSeconds: number | null): string {
  if (upperSeconds === null || upperSeconds <= seconds) return secondsWording(seconds)
  const [from, to] = [secondsWording(seconds), secondsWording(upperSeconds)]
  const unit = / \w+$/.exec(to)?.[0] ?? ''
  const isOneUnit = unit !== '' && /^\d+ \w+$/.test(to) && from.endsWith(unit)
  return isOneUnit ? `${from.slice(0, -unit.length)}–${to}` : `${from} – ${to}`
}
