import type { ReactNode } from 'react'

export type DayStepsProps = { onStep(step: 1 | -1): void }

/** Buttons for the previous and next day. Only browsers have them, because a mouse can't swipe. */
export function DaySteps(_props: DayStepsProps): ReactNode {
  return null
}
