import { useEffect, useEffectEvent } from 'react'

/** What answers the button in place of the router. The last one came up last. */
const answers: (() => void)[] = []
let isReturning = false

/**
 * Runs with the app's first code. For events of its own, Chromium asks a window's listeners in the
 * order in which they came, also those that capture: a later one would hear them after the router.
 */
window.addEventListener('popstate', stay, { capture: true })

function stay(event: PopStateEvent): void {
  const answer = answers.at(-1)
  if (!isReturning && !answer) return
  // The router mustn't hear of the way back, nor of the one to where we were.
  event.stopImmediatePropagation()
  isReturning = !isReturning
  if (!isReturning) return
  history.forward()
  answer?.()
}

/** Has the browser's Back button do what a phone's does, in place of leaving the screen below. */
export function useBrowserBack({ enabled, onBack }: { enabled: boolean; onBack(): void }): void {
  const answer = useEffectEvent(onBack)
  useEffect(() => {
    if (!enabled) return
    const answerThis = () => answer()
    answers.push(answerThis)
    return () => void answers.splice(answers.indexOf(answerThis), 1)
  }, [enabled])
}
