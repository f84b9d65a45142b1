const AT_ONCE = 2
const MAX_WAITING = 20

export class LineTooLongError extends Error {
  override name = 'LineTooLongError'
}

/**
 * Lets costly work through a little at a time, and of each caller one after the other. Each has a
 * line of its own and they take turns, so whoever floods the server waits behind themselves alone.
 */
export function createFairQueue() {
  const lines = new Map<string, (() => void)[]>()
  const running = new Set<string>()

  async function wait(caller: string): Promise<void> {
    if (running.size < AT_ONCE && !running.has(caller)) {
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
      // Behind all others.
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
