import { createListeners } from '@fendles/core/values/createListeners'

/** Some transitions never report their end. After this time they count as finished. */
const TRANSITION_TIMEOUT_MS = 1000

const transitionEnds = createListeners()
let slideEndsAt = 0

export function slideStarting(lengthMs = TRANSITION_TIMEOUT_MS): void {
  slideEndsAt = Date.now() + lengthMs
}

export function isTransitionRunning(): boolean {
  return Date.now() < slideEndsAt
}

/** Runs a function when no transition is in progress, and never synchronously. Returns a function that cancels it. */
export function afterSlide(run: () => void): () => void {
  if (isTransitionRunning()) return afterNextTransition(run, slideEndsAt - Date.now())
  const soon = setTimeout(run, 0)
  return () => clearTimeout(soon)
}

/** Runs a function when the next transition ends, or after `waitMs`. Returns a function that cancels it. */
export function afterNextTransition(run: () => void, waitMs = TRANSITION_TIMEOUT_MS): () => void {
  const release = () => {
    cancel()
    run()
  }
  const stop = transitionEnds.subscribe(release)
  const timer = setTimeout(release, waitMs)
  const cancel = () => {
    stop()
    clearTimeout(timer)
  }
  return cancel
}

/** Every navigator needs these in its `screenListeners`. */
export const transitionEndListeners = {
  transitionEnd(event: { data?: { closing: boolean } | undefined }) {
    // The page that disappears reports the end too, with `closing: true`.
    if (event.data?.closing !== true) transitionEnded()
  },
}

function transitionEnded(): void {
  slideEndsAt = 0
  transitionEnds.tell()
}
