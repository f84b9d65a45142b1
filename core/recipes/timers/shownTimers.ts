import type { RecipeTimer } from '../records/recordContents'

type TimerRecord = { id: string; updatedAt: string; content: RecipeTimer }

/** Hides a timer this long after it rang or was paused, because nobody is waiting for it any more. */
export const FORGOTTEN_AFTER_MS = 12 * 3600_000

/**
 * The step's timer, no matter in which cooking session it was started. It belongs to the step until it has rung and
 * somebody has answered it.
 */
export function timerOfStep<Row extends TimerRecord>(
  timers: readonly Row[],
  { stepId, now }: { stepId: string; now: string },
): Row | null {
  return timers
    .filter((timer) => timer.content.stepId === stepId && isWaitedFor(timer, now))
    .reduce<Row | null>(
      (newest, timer) => (newest && newest.updatedAt >= timer.updatedAt ? newest : timer),
      null,
    )
}

/** All timers except those of the steps in `shownStepIds`. The next one to ring comes first. */
export function timersElsewhere<Row extends TimerRecord>(
  timers: readonly Row[],
  {
    shownStepIds,
    now,
    secondsLeft,
  }: { shownStepIds: readonly string[]; now: string; secondsLeft(timer: Row): number },
): Row[] {
  const shown = new Set(shownStepIds.map((stepId) => timerOfStep(timers, { stepId, now })))
  return timers
    .filter((timer) => !shown.has(timer) && isWaitedFor(timer, now))
    .map((timer) => ({ timer, left: secondsLeft(timer) }))
    .sort((a, b) => a.left - b.left || (a.timer.id < b.timer.id ? -1 : 1))
    .map(({ timer }) => timer)
}

function isWaitedFor({ content, updatedAt }: TimerRecord, now: string): boolean {
  const { state, deadlineAt } = content
  if (state !== 'running' && state !== 'paused') return false
  return Date.parse(now) - Date.parse(deadlineAt ?? updatedAt) < FORGOTTEN_AFTER_MS
}
