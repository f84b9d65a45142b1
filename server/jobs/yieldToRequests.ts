import { performance } from 'node:perf_hooks'
import { setTimeout } from 'node:timers/promises'
import { nextTurn } from './nextTurn'

/**
 * How long each check measures whether the server is busy. Longer than most pauses within a
 * request, so that the server doesn't seem idle during a pause.
 */
const QUIET_MS = 2
/** Background work continues after this time, even if requests never stop. */
const MAX_WAIT_MS = 30
/** The server counts as idle if it was busy for no more than this share of the time. */
const MAX_IDLE_UTILIZATION = 0.3

/**
 * Pauses background work while the server is busy, for up to MAX_WAIT_MS. A request takes many turns of the server's
 * main thread. If background work ran between them, the request would have to wait each time.
 */
export async function yieldToRequests(): Promise<void> {
  const end = performance.now() + MAX_WAIT_MS
  let isBusy = true
  while (isBusy && performance.now() < end) {
    const before = performance.eventLoopUtilization()
    await setTimeout(QUIET_MS)
    isBusy = performance.eventLoopUtilization(before).utilization > MAX_IDLE_UTILIZATION
  }
  await nextTurn()
}
