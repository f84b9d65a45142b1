import { performance } from 'node:perf_hooks'

/** So short that nobody who sends a request meanwhile notices. */
const TURN_MS = 10

const waiting: (() => void)[] = []
let begun = 0

/**
 * Lets requests run between two slices of longer work. Everything due at the same time runs without a pause, so only
 * as many pieces of work continue together as fit into a short turn.
 */
export function nextTurn(): Promise<void> {
  return new Promise((goOn) => {
    waiting.push(goOn)
    setImmediate(letOneGoOn)
  })
}

function letOneGoOn(): void {
  if (begun === 0) {
    begun = performance.now()
    // Runs before everything that waits for the next turn.
    setImmediate(() => {
      begun = 0
    })
  }
  if (performance.now() - begun < TURN_MS) waiting.shift()?.()
  else setImmediate(letOneGoOn)
}
