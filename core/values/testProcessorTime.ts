import { setTimeout } from 'node:timers/promises'
import { watchBusyPath } from './testBusyPath'

/** In milliseconds. Other programs on the machine hardly affect processor time. */
export function processorTime(work: () => void): number {
  const before = process.threadCpuUsage()
  work()
  const { user, system } = process.threadCpuUsage(before)
  return (user + system) / 1000
}

/** How long the work in `measureSlowdown` took when the limits in our tests were chosen, on an idle machine. */
const USUAL_MS = 12

/**
 * How many times slower the processor is right now than when `USUAL_MS` was measured. Other programs slow it down, and
 * some machines are always slower.
 */
function measureSlowdown(): number {
  const work = () => {
    const places = new Map(
      Array.from({ length: 20_000 }, (_, index) => [`${(index * 7919) % 20_011}`, index]),
    )
    return [...places.keys()].sort().join()
  }
  // The fastest of four runs, because garbage collection may interrupt some.
  const times = Array.from({ length: 4 }, () => processorTime(work))
  return Math.max(1, Math.min(...times) / USUAL_MS)
}

const microseconds = () => Number(process.hrtime.bigint() / 1000n)

/**
 * The longest time in milliseconds that the event loop was blocked while `work` ran, converted to an idle machine of
 * usual speed. Logs which request or job blocked it.
 */
export async function longestWait(work: () => Promise<unknown>): Promise<number> {
  // The first measurement is discarded, because code runs more slowly until it is compiled.
  measureSlowdown()
  const tellBusyPath = await watchBusyPath()
  let slowestTurn = { from: 0, to: 0 }
  let isOver = false
  let slowest = 0
  let longest = 0
  async function watch(): Promise<void> {
    while (!isOver) {
      const from = microseconds()
      const before = process.threadCpuUsage()
      // Pauses, because the processes that the server starts would otherwise get no processor time on a small machine.
      await setTimeout(1)
      const { user, system } = process.threadCpuUsage(before)
      const wait = (user + system) / 1000
      if (wait <= slowest) continue
      slowest = wait
      slowestTurn = { from, to: microseconds() }
      // Measured immediately, because the machine may be faster again a moment later.
      longest = Math.max(longest, wait / measureSlowdown())
    }
  }
  const watching = watch()
  await work().finally(() => {
    isOver = true
  })
  await watching
  console.log(
    `The event loop was blocked for up to ${Math.round(longest)} ms: ${await tellBusyPath(slowestTurn)}`,
  )
  return longest
}
