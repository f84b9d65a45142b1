import type { RecipeTimer } from '../records/recordContents'

type TimerRecord = { id: string; updatedAt: string; content: RecipeTimer }

/** How long a paused or ringing timer of an earlier cooking session stays on the recipe's page. */
const VISIBLE_AFTER_COOKING_MS = 6 * 3600_000

type Cook<Row> = {
  sessionId: string | null
  now: string
  secondsLeft(timer: Row): number
}

/**
 * Returns the step's newest visible timer. During a cooking session, timers of earlier sessions are
 * ignored.
 */
export function timerOfStep<Row extends TimerRecord>(
  timers: readonly Row[],
  { stepId, ...cook }: Cook<Row> & { stepId: string },
): Row | null {
  const ofStep = timers.filter(
    (timer) =>
      timer.content.stepId === stepId &&
      timer.content.state !== 'canceled' &&
      (cook.sessionId === null || isOfSession(timer, cook)) &&
      isVisible(timer, cook),
  )
  return ofStep.reduce<Row | null>(
    (newest, timer) => (newest && newest.updatedAt >= timer.updatedAt ? newest : timer),
    null,
  )
}

/** The visible timers that are running or paused, except those that this session started for the current step. */
export function timersElsewhere<Row extends TimerRecord>(
  timers: readonly Row[],
  { currentStepId, ...cook }: Cook<Row> & { currentStepId: string | null },
): Row[] {
  return timers
    .filter(
      (timer) =>
        ['running', 'paused'].includes(timer.content.state) &&
        !(isOfSession(timer, cook) && timer.content.stepId === currentStepId) &&
        isVisible(timer, cook),
    )
    .map((timer) => ({ timer, left: cook.secondsLeft(timer) }))
    .sort((a, b) => a.left - b.left || (a.timer.id < b.timer.id ? -1 : 1))
    .map(({ timer }) => timer)
}

/**
 * After its cooking session, a timer stays visible while it runs. Once it rings or is paused, only
 * the recipe's page still shows it, for a few hours.
 */
function isVisible<Row extends TimerRecord>(timer: Row, cook: Cook<Row>): boolean {
  const { sessionId, now, secondsLeft } = cook
  const { content, updatedAt } = timer
  if (isOfSession(timer, cook)) return true
  if (content.state === 'running' && secondsLeft(timer) > 0) return true
  if (sessionId !== null) return false
  const isOn = content.state === 'running' || content.state === 'paused'
  const rangOrPausedAt = content.deadlineAt ?? updatedAt
  return isOn && Date.parse(now) - Date.parse(rangOrPausedAt) < VISIBLE_AFTER_COOKING_MS
}

function isOfSession(
  { content }: TimerRecord,
  { sessionId }: { sessionId: string | null },
): boolean {
  return content.sessionId === sessionId
}
