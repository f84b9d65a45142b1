import { useRef, useState } from 'react'
import type { CookStep, OpenCook } from './cookSteps'
import { indexOfStep } from './cookSteps'
import type { CookActions } from './useCookActions'

/** A step that the person just went to, until the library has it. */
type Chosen = {
  stepId: string
  /** Null while it isn't saved; then the revision of the cook that has it. */
  savedAs: number | null
}

/**
 * Where the cook stands: on every device at the same step, and here at once. Behind the last step
 * comes the end, which is only a place on this screen.
 */
export function useCookStep(
  { session, sessionRow }: OpenCook,
  { steps, moveTo }: { steps: readonly CookStep[]; moveTo: CookActions['moveTo'] },
) {
  const [chosen, setChosen] = useState<Chosen | null>(null)
  const [isAtEnd, setIsAtEnd] = useState(false)
  const wanted = useRef<string>(null)

  const isSaved =
    chosen !== null && chosen.savedAs !== null && sessionRow.revision >= chosen.savedAs
  // The server may still refuse it, which lowers the revision again.
  if (isSaved) setChosen(null)
  const stepId = chosen?.stepId ?? session.currentStepId
  const index = isAtEnd ? steps.length : indexOfStep(steps, stepId)

  async function keep(next: string): Promise<void> {
    // Who leafs on quickly is saved once, where they stop.
    const savedAs = await moveTo(next, () => wanted.current === next)
    setChosen((now) => (now?.stepId === next && savedAs !== null ? { ...now, savedAs } : now))
  }

  function goTo(next: number): void {
    const step = steps[Math.max(0, next)]
    setIsAtEnd(!step)
    if (!step || step.id === stepId) return
    wanted.current = step.id
    setChosen({ stepId: step.id, savedAs: null })
    void keep(step.id)
  }
  return { index, goTo }
}
