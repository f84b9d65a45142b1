/** After an error, the remaining items aren't changed. */
type StepsOutcome<Change> = { changes: Change[]; error: unknown }

type Steps = { stepSize: number; onProgress?(done: number): void }

/** Splits a long change into several writes, because a write blocks the rest of the app. */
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
