import { setImmediate } from 'node:timers/promises'
import { watchBusyPath } from './testBusyPath'

/** How many milliseconds the processor works on something, which a busy machine doesn't change. */
export function processorTime(work: () => void): number {
  const before = process.threadCpuUsage()
  work()
  const { user, system } = process.threadCpuUsage(before)
  return (user + system) / 1000
}

/** What `measurePace` takes where the limits in our tests were found, with nothing else going on. */
const USUAL_MS = 12

/**
 * How many times longer than usual the processor takes now: some are slow, and all are while others
 * work beside them.
 */
function measurePace(): number {
  const work = () => {
    const places = new Map(
      Array.from({ length: 20_000 }, (_, at) => [`${(at * 7919) % 20_011}`, at]),
    )
    return [...places.keys()].sort().join()
  }
  // The quickest of some: memory may be cleared meanwhile.
  const times = Array.from({ length: 4 }, () => processorTime(work))
  return Math.max(1, Math.min(...times) / USUAL_MS)
}

const microseconds = () => Number(process.hrtime.bigint() / 1000n)

/**
 * How many milliseconds anybody else waits for their turn at most while this goes on, as a usual
 * processor works with nothing else to do. A test that fails shows which request or job it was.
 */
export async function longestWait(work: () => Promise<unknown>): Promise<number> {
  measurePace()
  const tellBusyPath = await watchBusyPath()
  let slowestTurn = { from: 0, to: 0 }
  let isOver = false
  let slowest = 0
  let longest = 0
  async function watch(): Promise<void> {
    while (!isOver) {
      const from = microseconds()
      const before = process.threadCpuUsage()
      await setImmediate()
      const { user, system } = process.threadCpuUsage(before)
      const wait = (user + system) / 1000
      if (wait <= slowest) continue
      slowest = wait
      slowestTurn = { from, to: microseconds() }
      // At once, as a moment later the processor may have more time again.
      longest = Math.max(longest, wait / measurePace())
    }
  }
  const watching = watch()
  await work().finally(() => {
    isOver = true
  })
  await watching
  console.log(`The longest turn took ${Math.round(longest)} ms: ${await tellBusyPath(slowestTurn)}`)
  return longest
}
