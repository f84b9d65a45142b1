import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

export type FileProgress = ReturnType<typeof createFileProgress>

/** How much of each file on its way has moved, from 0 to 1, by the ids of the files. */
export function createFileProgress() {
  const parts = createWatchedValue<ReadonlyMap<string, number>>(new Map())

  return {
    /** The same map until something changes. */
    getSnapshot: parts.get,
    subscribe: parts.subscribe,

    /** Null: it isn't on its way any more. */
    set(id: string, part: number | null): void {
      const next = new Map(parts.get())
      if (part === null) next.delete(id)
      else next.set(id, part)
      parts.set(next)
    },
  }
}
