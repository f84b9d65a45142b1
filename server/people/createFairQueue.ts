const MAX_CONCURRENT = 2
const MAX_WAITING = 20

export class LineTooLongError extends Error {
  override name = 'LineTooLongError'
}

/**
 * Limits how much expensive work runs at once. Each caller has a queue, and the queues take turns, so that a caller
 * who sends many requests only delays themselves.
 */
export function createFairQueue() {
  const lines = new Map<string, (() => void)[]>()
  const running = new Set<string>()

  async function wait(caller: string): Promise<void> {
    if (running.size < MAX_CONCURRENT && !running.has(caller)) {
      running.add(caller)
      return
    }
    const line = lines.get(caller) ?? []
    if (line.length === MAX_WAITING) throw new LineTooLongError()
    lines.set(caller, line)
    await new Promise<void>((go) => line.push(go))
  }

  function handOver(from: string): void {
    running.delete(from)
    for (const [caller, line] of lines) {
      if (running.has(caller)) continue
      const go = line.shift()
      lines.delete(caller)
      // Moves the caller's queue behind all others.
      if (line.length > 0) lines.set(caller, line)
      running.add(caller)
      go?.()
      return
    }
  }

  return async <Result>(caller: string, work: () => Promise<Result>): Promise<Result> => {
    await wait(caller)
    return work().finally(() => handOver(caller))
  }
}
