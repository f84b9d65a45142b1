const MAX_CONCURRENT = 2
const MAX_WAITING = 20

export class QueueFullError extends Error {
  override name = 'QueueFullError'
}

/**
 * Limits how much expensive work runs at once. Each caller has a queue, and the queues take turns, so that a caller
 * who sends many requests only delays themselves.
 */
export function createFairQueue() {
  const queues = new Map<string, (() => void)[]>()
  const running = new Set<string>()

  async function waitForTurn(caller: string): Promise<void> {
    if (running.size < MAX_CONCURRENT && !running.has(caller)) {
      running.add(caller)
      return
    }
    const queue = queues.get(caller) ?? []
    if (queue.length === MAX_WAITING) throw new QueueFullError()
    queues.set(caller, queue)
    await new Promise<void>((start) => queue.push(start))
  }

  function startNext(finished: string): void {
    running.delete(finished)
    for (const [caller, queue] of queues) {
      if (running.has(caller)) continue
      const start = queue.shift()
      queues.delete(caller)
      // Moves the caller's queue behind all others.
      if (queue.length > 0) queues.set(caller, queue)
      running.add(caller)
      start?.()
      return
    }
  }

  return async <Result>(caller: string, work: () => Promise<Result>): Promise<Result> => {
    await waitForTurn(caller)
    return work().finally(() => startNext(caller))
  }
}
