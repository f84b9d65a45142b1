const AT_ONCE = 2
const LONGEST_LINE = 20

export class LineTooLongError extends Error {
  override name = 'LineTooLongError'
}

/**
 * Lets costly work through a little at a time. Each place has a line of its own and they take
 * turns, so whoever floods the server waits behind themselves alone.
 */
export function createTurns() {
  const lines = new Map<string, (() => void)[]>()
  let running = 0

  async function wait(place: string): Promise<void> {
    if (running < AT_ONCE) {
      running++
      return
    }
    const line = lines.get(place) ?? []
    if (line.length === LONGEST_LINE) throw new LineTooLongError()
    lines.set(place, line)
    await new Promise<void>((go) => line.push(go))
  }

  function handOver(): void {
    const [next] = lines
    if (!next) {
      running--
      return
    }
    const [place, line] = next
    const go = line.shift()
    lines.delete(place)
    if (line.length > 0) lines.set(place, line)
    go?.()
  }

  return async <Result>(place: string, work: () => Promise<Result>): Promise<Result> => {
    await wait(place)
    return work().finally(handOver)
  }
}
