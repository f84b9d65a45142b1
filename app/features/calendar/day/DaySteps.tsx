import type { ReactNode } from 'react'

export type DayStepsProps = { onStep(step: 1 | -1): void }

/** Where there is a mouse, which can't swipe, these lead to the next day and the one before. */
export function DaySteps(_props: DayStepsProps): ReactNode {
  return null
}
