import type { LibraryClient } from '@fendles/client/library/libraryClient'

/** Waits for the first sync after `since`, which is usually now. False if there is none in time. */
export function waitForSync(
  { status }: Pick<LibraryClient, 'status'>,
  timeoutMs: number,
  since = status.getSnapshot().lastSyncedAt,
): Promise<boolean> {
  return new Promise((resolve) => {
    const finish = (hasCome: boolean) => {
      clearTimeout(timer)
      stopListening()
      resolve(hasCome)
    }
    function check(): void {
      const { lastSyncedAt } = status.getSnapshot()
      // Compares for inequality, because the clock may have been set back.
      if (lastSyncedAt !== null && lastSyncedAt !== since) finish(true)
    }
    const timer = setTimeout(() => finish(false), timeoutMs)
    const stopListening = status.subscribe(check)
    check()
  })
}
