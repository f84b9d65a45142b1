export type UploadProgress = ReturnType<typeof createUploadProgress>

/** How much of each file that is being sent has left, from 0 to 1, by the ids of the files. */
export function createUploadProgress() {
  const listeners = new Set<{ notify: () => void }>()
  let parts: ReadonlyMap<string, number> = new Map()

  return {
    /** The same map until something changes. */
    getSnapshot: () => parts,

    /** Gives the way to stop listening. */
    subscribe(listener: () => void): () => void {
      const entry = { notify: listener }
      listeners.add(entry)
      return () => listeners.delete(entry)
    },

    /** One file is sent at a time. Null: none. */
    set(sending: { id: string; part: number } | null): void {
      parts = new Map(sending ? [[sending.id, sending.part]] : [])
      for (const { notify } of listeners) notify()
    },
  }
}
