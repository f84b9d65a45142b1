import type { RecipeTimer } from '../records/recordContents'

type TimerRecord = { id: string; updatedAt: string; content: RecipeTimer }

const REMEMBERED_MS = 6 * 3600_000

type Cook<Row> = {
  sessionId: string | null
  /** The time on the wall. */
  now: string
  secondsLeft(timer: Row): number
}

/** The newest timer of a step. One that was cancelled gives way to a new one. */
export function timerOfStep<Row extends TimerRecord>(
  timers: readonly Row[],
  { stepId, ...cook }: Cook<Row> & { stepId: string },
): Row | null {
  const own = timers.filter(
    (timer) =>
      timer.content.stepId === stepId &&
      timer.content.state !== 'canceled' &&
      belongsTo(timer, cook),
  )
  return own.reduce<Row | null>(
    (newest, timer) => (newest && newest.updatedAt >= timer.updatedAt ? newest : timer),
    null,
  )
}

/** What one has to look after beside the step that shows: what ends next comes first. */
export function timersElsewhere<Row extends TimerRecord>(
  timers: readonly Row[],
  { currentStepId, ...cook }: Cook<Row> & { currentStepId: string | null },
): Row[] {
  return timers
    .filter(
      (timer) =>
        ['running', 'paused'].includes(timer.content.state) &&
        (timer.content.stepId === null || timer.content.stepId !== currentStepId) &&
        belongsTo(timer, cook),
    )
    .map((timer) => ({ timer, left: cook.secondsLeft(timer) }))
    .sort((a, b) => a.left - b.left || (a.timer.id < b.timer.id ? -1 : 1))
    .map(({ timer }) => timer)
}

/**
 * One that goes on outlives its cook: it will ring, and somebody must be able to stop it. Two devices
 * may also have begun a cook each. What was left paused the other day is forgotten.
 */
function belongsTo<Row extends TimerRecord>(
  timer: Row,
  { sessionId, now, secondsLeft }: Cook<Row>,
): boolean {
  const { content, updatedAt } = timer
  if (content.sessionId === sessionId) return true
  if (content.state === 'running' && secondsLeft(timer) > 0) return true
  const isOn = content.state === 'running' || content.state === 'paused'
  return isOn && Date.parse(now) - Date.parse(updatedAt) < REMEMBERED_MS
}
