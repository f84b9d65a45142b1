import { performance } from 'node:perf_hooks'

/** How long background work may run before requests get a turn. Too short for people to notice. */
const MAX_TURN_MS = 10

const waiting: (() => void)[] = []
let turnStart = 0

/**
 * Lets requests run between two slices of longer work. By itself, Node would resume all waiting callers before the next
 * request. Here they resume one by one, and requests get a turn after `MAX_TURN_MS`.
 */
export function nextTurn(): Promise<void> {
  return new Promise((resume) => {
    waiting.push(resume)
    setImmediate(resumeNext)
  })
}

function resumeNext(): void {
  if (turnStart === 0) {
    turnStart = performance.now()
    // By the time this runs, requests have had their turn.
    setImmediate(() => {
      turnStart = 0
    })
  }
  if (performance.now() - turnStart < MAX_TURN_MS) waiting.shift()?.()
  else setImmediate(resumeNext)
}
