import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

export type UploadProgress = ReturnType<typeof createUploadProgress>

/** How much of each file that is being sent has left, from 0 to 1, by the ids of the files. */
export function createUploadProgress() {
  const parts = createWatchedValue<ReadonlyMap<string, number>>(new Map())

  return {
    /** The same map until something changes. */
    getSnapshot: parts.get,
    subscribe: parts.subscribe,

    /** One file is sent at a time. Null: none. */
    set(sending: { id: string; part: number } | null): void {
      parts.set(new Map(sending ? [[sending.id, sending.part]] : []))
    },
  }
}
