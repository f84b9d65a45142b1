import { setImmediate } from 'node:timers/promises'

/**
 * How many milliseconds the processor worked at most before the next request had its turn. That is
 * what one person's work makes others wait, and a busy machine doesn't change it.
 */
export async function longestTurn(work: () => Promise<unknown>): Promise<number> {
  let longest = 0
  let isOver = false
  const watching = (async () => {
    let before = processorTime()
    while (!isOver) {
      await setImmediate()
      const now = processorTime()
      longest = Math.max(longest, now - before)
      before = now
    }
  })()
  await work()
  isOver = true
  await watching
  return longest
}

function processorTime(): number {
  const { user, system } = process.threadCpuUsage()
  return (user + system) / 1000
}
