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
  for (let done = 0; done < items.length; ) {
    await before?.()
    const slice = items.slice(done, done + size)
    const startedAt = clock()
    await write(slice)
    size = nextSize(size, (clock() - startedAt) / slice.length)
    done += slice.length
    await rest()
  }
}

/** Halfway to what the budget allows, and never more than twice as many: one slow slice says little. */
export function nextSize(size: number, msPerItem: number): number {
  const target = msPerItem <= 0 ? MAX_SIZE : BUDGET_MS / msPerItem
  const next = Math.min(Math.round((size + target) / 2), size * 2)
  return Math.min(Math.max(next, 1), MAX_SIZE)
}
