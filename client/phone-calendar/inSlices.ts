/** For so long a slice may keep whoever else wants to write waiting. The screen draws meanwhile. */
const BUDGET_MS = 30
const FIRST_SIZE = 8
const MAX_SIZE = 100

type SliceWork<Item> = {
  write: (items: Item[]) => Promise<unknown>
  /** Lets the screen draw, and whoever waits for the library have it. */
  rest: () => Promise<void>
  /** Fails when the work is not wanted any more. */
  before?: () => Promise<void>
  clock?: () => number
}

/**
 * Writes many items a few at a time: as many as fit into one frame beside everything else. What is
 * written stays when a later slice fails.
 */
export async function inSlices<Item>(
  items: readonly Item[],
  { write, rest, before, clock = () => performance.now() }: SliceWork<Item>,
): Promise<void> {
  let size = FIRST_SIZE
  let fastestMs = Number.POSITIVE_INFINITY
  for (let done = 0; done < items.length; ) {
    await before?.()
    const slice = items.slice(done, done + size)
    const startedAt = clock()
    await write(slice)
    const tookMs = clock() - startedAt
    fastestMs = Math.min(fastestMs, tookMs)
    size = nextSize(slice.length, { tookMs, fastestMs })
    done += slice.length
    await rest()
  }
}

/**
 * As many as fit into the budget, but no more than twice and no less than half as many: one slice says
 * little. Where every write takes long, however little it holds, smaller slices would gain nothing, so
 * a slice may always take twice the time of the fastest.
 */
function nextSize(
  size: number,
  { tookMs, fastestMs }: { tookMs: number; fastestMs: number },
): number {
  const budgetMs = Math.max(BUDGET_MS, 2 * fastestMs)
  const fitting = tookMs <= 0 ? MAX_SIZE : (size * budgetMs) / tookMs
  const next = Math.round(Math.min(Math.max(fitting, size / 2), size * 2))
  return Math.min(Math.max(next, 1), MAX_SIZE)
}
