import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import { useRef, useState } from 'react'
import type { CookStep } from './cookSteps'
import type { CookActions } from './useCookActions'

/** The step that the person has just gone to, until it is saved as the session's current step. */
type Chosen = {
  stepId: string
  /** The session's revision after saving. Null until then. */
  savedAs: number | null
}

/** Syncs the current step with other devices. */
export function useCookStep(
  { session, sessionRow }: CookedRecipe,
  { steps, moveTo }: { steps: readonly CookStep[]; moveTo: CookActions['moveTo'] },
) {
  const [chosen, setChosen] = useState<Chosen | null>(null)
  // True on the page after the last step, which isn't synced.
  const [isAtEnd, setIsAtEnd] = useState(false)
  const latestStepId = useRef<string>(null)

  const isSaved =
    chosen !== null && chosen.savedAs !== null && sessionRow.revision >= chosen.savedAs
  // From now on, show the session's current step, because another device can change it.
  if (isSaved) setChosen(null)
  const stepId = chosen?.stepId ?? session.currentStepId
  const stepIndex = steps.findIndex(({ id }) => id === stepId)

  async function saveStep(next: string): Promise<void> {
    // Not saved if the person has already gone to another step.
    const savedAs = await moveTo(next, () => latestStepId.current === next)
    setChosen((current) =>
      current?.stepId === next && savedAs !== null ? { ...current, savedAs } : current,
    )
  }

  function goTo(next: number): void {
    const step = steps[Math.max(0, next)]
    setIsAtEnd(!step)
    if (!step || step.id === stepId) return
    latestStepId.current = step.id
    setChosen({ stepId: step.id, savedAs: null })
    void saveStep(step.id)
  }
  return { index: isAtEnd ? steps.length : Math.max(0, stepIndex), goTo }
}
