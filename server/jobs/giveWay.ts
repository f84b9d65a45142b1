import { performance } from 'node:perf_hooks'
import { setTimeout } from 'node:timers/promises'
import { nextTurn } from './nextTurn'

/** Between two turns of one request, nothing happens for about as long. */
const QUIET_MS = 2
/** While others are at work all the time, this has to go on as well. */
const MAX_WAIT_MS = 30
/** What a server does even when nobody asks for anything. */
const MAX_IDLE_UTILIZATION = 0.3

/**
 * Lets requests go first, for work that nobody waits for closely. A request takes many turns of the
 * one thread that answers everybody: were we to work between any two of them, it would wait each time.
 */
export async function giveWay(): Promise<void> {
  const end = performance.now() + MAX_WAIT_MS
  let isBusy = true
  while (isBusy && performance.now() < end) {
    const before = performance.eventLoopUtilization()
    await setTimeout(QUIET_MS)
    isBusy = performance.eventLoopUtilization(before).utilization > MAX_IDLE_UTILIZATION
  }
  await nextTurn()
}
