import { createObservableValue } from '@fendles/core/values/createObservableValue'

export type FileProgress = ReturnType<typeof createFileProgress>

/** The progress of file transfers, from 0 to 1, by file id. */
export function createFileProgress() {
  const progress = createObservableValue<ReadonlyMap<string, number>>(new Map())

  return {
    getSnapshot: progress.get,
    subscribe: progress.subscribe,

    /** Null means that the transfer has ended. */
    set(id: string, fraction: number | null): void {
      const next = new Map(progress.get())
      if (fraction === null) next.delete(id)
      else next.set(id, fraction)
      progress.set(next)
    },
  }
}
