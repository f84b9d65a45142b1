import { createListeners } from '@fendles/core/values/createListeners'

/** The longest that anything waits for a transition whose end is never told. */
const TRANSITION_TIMEOUT_MS = 1000

const transitionEnds = createListeners()
let slideEndsAt = 0

/** A screen begins to slide. What would make it stutter can wait with `afterSlide`. */
export function slideStarting(lengthMs = TRANSITION_TIMEOUT_MS): void {
  slideEndsAt = Date.now() + lengthMs
}

export function slideInFlight(): boolean {
  return Date.now() < slideEndsAt
}

/** Runs `run` once no screen slides any more, never at once. Gives the way to call it off. */
export function afterSlide(run: () => void): () => void {
  if (slideInFlight()) return afterTransition(run, slideEndsAt - Date.now())
  const soon = setTimeout(run, 0)
  return () => clearTimeout(soon)
}

/** Runs `run` when the next transition ends, or after the wait. Gives the way to call it off. */
export function afterTransition(run: () => void, waitMs = TRANSITION_TIMEOUT_MS): () => void {
  const release = () => {
    callOff()
    run()
  }
  const stop = transitionEnds.subscribe(release)
  const timer = setTimeout(release, waitMs)
  const callOff = () => {
    stop()
    clearTimeout(timer)
  }
  return callOff
}

/** For navigators: each of them has this among its `screenListeners`. */
export const transitionEndListeners = {
  transitionEnd(event: { data?: { closing: boolean } | undefined }) {
    if (event.data?.closing !== true) transitionEnded()
  },
}

export function transitionEnded(): void {
  slideEndsAt = 0
  transitionEnds.tell()
}
