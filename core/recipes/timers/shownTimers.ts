import type { RecipeTimer } from '../records/recordContents'

type TimerRecord = { id: string; updatedAt: string; content: RecipeTimer }

/** The newest timer of a step in a cook. One that was cancelled gives way to a new one. */
export function timerOfStep<Row extends TimerRecord>(
  timers: readonly Row[],
  { stepId, sessionId }: { stepId: string; sessionId: string | null },
): Row | null {
  const own = timers.filter(
    ({ content }) =>
      content.stepId === stepId && content.sessionId === sessionId && content.state !== 'canceled',
  )
  return own.reduce<Row | null>(
    (newest, timer) => (newest && newest.updatedAt >= timer.updatedAt ? newest : timer),
    null,
  )
}

/** What a cook still has to look after beside the step that shows: what ends next comes first. */
export function timersElsewhere<Row extends TimerRecord>(
  timers: readonly Row[],
  {
    sessionId,
    currentStepId,
    secondsLeft,
  }: {
    sessionId: string | null
    currentStepId: string | null
    secondsLeft(timer: Row): number
  },
): Row[] {
  return timers
    .filter(
      ({ content: { state, stepId, sessionId: own } }) =>
        (state === 'running' || state === 'paused') &&
        own === sessionId &&
        (stepId === null || stepId !== currentStepId),
    )
    .map((timer) => ({ timer, left: secondsLeft(timer) }))
    .sort((a, b) => a.left - b.left || (a.timer.id < b.timer.id ? -1 : 1))
    .map(({ timer }) => timer)
}
