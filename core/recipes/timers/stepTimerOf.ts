import { stepDuration } from '../amounts/stepTimes'
import type { StepLine } from '../records/recordContents'

export type StepTimer = {
  stepId: string
  seconds: number
  /** The upper end of "8 to 10 minutes". */
  upperSeconds: number | null
}

/** Null if the step has no duration or no id. */
export function stepTimerOf(
  step: Pick<StepLine, 'id' | 'text' | 'durationSeconds'>,
): StepTimer | null {
  const duration = stepDuration(step)
  return duration && step.id !== null ? { stepId: step.id, ...duration } : null
}
