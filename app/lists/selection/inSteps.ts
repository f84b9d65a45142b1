/** What a change of many things came to. After a failure the rest is left as it was. */
type StepsOutcome<Change> = { changes: Change[]; error: unknown }

/** The rest of the app waits for a write, so a long one is cut into several. */
export async function inSteps<Item, Change>(
  items: readonly Item[],
  write: (step: readonly Item[]) => Promise<readonly Change[]>,
  onProgress: (done: number) => void,
): Promise<StepsOutcome<Change>> {
  const changes: Change[] = []
  for (let start = 0; start < items.length; start += ITEMS_A_STEP) {
    try {
      for (const change of await write(items.slice(start, start + ITEMS_A_STEP))) {
        changes.push(change)
      }
    } catch (error) {
      return { changes, error }
    }
    onProgress(Math.min(start + ITEMS_A_STEP, items.length))
  }
  return { changes, error: null }
}

const ITEMS_A_STEP = 2000
