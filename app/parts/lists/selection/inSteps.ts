type StepsOutcome<Change> = { changes: Change[]; error: unknown }

type Steps = { stepSize: number; onProgress?(done: number): void }

/** Writes in small steps, because a write blocks the rest of the app. Stops at the first error. */
export async function inSteps<Item, Change>(
  items: readonly Item[],
  write: (step: readonly Item[]) => Promise<readonly Change[]>,
  { stepSize, onProgress }: Steps,
): Promise<StepsOutcome<Change>> {
  const changes: Change[] = []
  for (let start = 0; start < items.length; start += stepSize) {
    try {
      for (const change of await write(items.slice(start, start + stepSize))) {
        changes.push(change)
      }
    } catch (error) {
      return { changes, error }
    }
    onProgress?.(Math.min(start + stepSize, items.length))
  }
  return { changes, error: null }
}
