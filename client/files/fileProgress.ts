import { createObservableValue } from '@fendles/core/values/createObservableValue'

export type FileProgress = ReturnType<typeof createFileProgress>

/** The progress of file transfers, from 0 to 1, by file id. */
export function createFileProgress() {
  const parts = createObservableValue<ReadonlyMap<string, number>>(new Map())

  return {
    /** Returns the same map until something changes. */
    getSnapshot: parts.get,
    subscribe: parts.subscribe,

    /** Null means that the transfer has ended. */
    set(id: string, part: number | null): void {
      const next = new Map(parts.get())
      if (part === null) next.delete(id)
      else next.set(id, part)
      parts.set(next)
    },
  }
}
