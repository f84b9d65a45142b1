import type { RecipeTimer } from '../records/recordContents'

type TimerRecord = { id: string; updatedAt: string; content: RecipeTimer }

const REMEMBERED_MS = 6 * 3600_000

type Cook<Row> = {
  sessionId: string | null
  /** The time on the wall. */
  now: string
  secondsLeft(timer: Row): number
}

/**
 * The newest timer of a step. One that was cancelled gives way to a new one, and one of an earlier cook
 * to that which goes on now.
 */
export function timerOfStep<Row extends TimerRecord>(
  timers: readonly Row[],
  { stepId, ...cook }: Cook<Row> & { stepId: string },
): Row | null {
  const own = timers.filter(
    (timer) =>
      timer.content.stepId === stepId &&
      timer.content.state !== 'canceled' &&
      (cook.sessionId === null || isOwn(timer, cook)) &&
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
        !(isOwn(timer, cook) && timer.content.stepId === currentStepId) &&
        belongsTo(timer, cook),
    )
    .map((timer) => ({ timer, left: cook.secondsLeft(timer) }))
    .sort((a, b) => a.left - b.left || (a.timer.id < b.timer.id ? -1 : 1))
    .map(({ timer }) => timer)
}

/**
 * One that counts outlives its cook: it will ring, and somebody must be able to stop it. Whatever else an
 * earlier cook left is no matter of the next one, and forgotten the other day.
 */
function belongsTo<Row extends TimerRecord>(timer: Row, cook: Cook<Row>): boolean {
  const { sessionId, now, secondsLeft } = cook
  const { content, updatedAt } = timer
  if (isOwn(timer, cook)) return true
  if (content.state === 'running' && secondsLeft(timer) > 0) return true
  if (sessionId !== null) return false
  const isOn = content.state === 'running' || content.state === 'paused'
  return isOn && Date.parse(now) - Date.parse(updatedAt) < REMEMBERED_MS
}

function isOwn({ content }: TimerRecord, { sessionId }: { sessionId: string | null }): boolean {
  return content.sessionId === sessionId
}
