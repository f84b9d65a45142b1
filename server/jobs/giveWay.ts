import { performance } from 'node:perf_hooks'
import { setTimeout } from 'node:timers/promises'
import { nextTurn } from './nextTurn'

/** Between two turns of one request, nothing happens for about as long. */
const QUIET_MS = 2
/** While others are at work all the time, this has to go on as well. */
const LONGEST_MS = 30
/** What a server does even when nobody asks for anything. */
const MOST_IDLE_WORK = 0.3

/**
 * Lets requests go first, for work that nobody waits for closely. A request takes many turns of the
 * one thread that answers everybody: were we to work between any two of them, it would wait each time.
 */
export async function giveWay(): Promise<void> {
  const end = performance.now() + LONGEST_MS
  let isBusy = true
  while (isBusy && performance.now() < end) {
    const before = performance.eventLoopUtilization()
    await setTimeout(QUIET_MS)
    isBusy = performance.eventLoopUtilization(before).utilization > MOST_IDLE_WORK
  }
  await nextTurn()
}
