import { performance } from 'node:perf_hooks'

/** So short that nobody notices who asks for something meanwhile. */
const TURN_MS = 10

const waiting: (() => void)[] = []
let begun = 0

/**
 * Lets whoever asks for something go first, between two slices of longer work. What is due at once
 * runs without a pause, so of many such works only those go on that together take a moment.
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
    // Before all that waits for the next turn.
    setImmediate(() => {
      begun = 0
    })
  }
  if (performance.now() - begun < TURN_MS) waiting.shift()?.()
  else setImmediate(letOneGoOn)
}
