import type { LibraryClient } from '@fendles/client/library/libraryClient'

export type RefreshResult =
  { kind: 'updated' | 'offline' | 'not_answering' } | { kind: 'unsent_left'; count: number }

const NEWS_LIMIT_MS = 8000

export type RefreshedClient = Pick<LibraryClient, 'status' | 'send' | 'reconnect' | 'flush'>

/** Sends what waits, and asks the server for everything new. */
export async function refreshClient(client: RefreshedClient): Promise<RefreshResult> {
  const status = client.status.getSnapshot
  if (status().network === 'offline') return { kind: 'offline' }
  await client.send()
  const before = status().lastSyncedAt
  await client.reconnect()
  if (!(await waitForCheckpoint(client, before))) {
    return { kind: status().network === 'offline' ? 'offline' : 'not_answering' }
  }
  // Drafts and what the server refused stay here anyway.
  const { sendable } = await client.flush()
  return sendable > 0 ? { kind: 'unsent_left', count: sendable } : { kind: 'updated' }
}

/** Whether all that the server has arrives anew in time. `since`: when it last did. */
function waitForCheckpoint({ status }: RefreshedClient, since: number | null): Promise<boolean> {
  return new Promise((resolve) => {
    const finish = (hasCome: boolean) => {
      clearTimeout(timer)
      stopListening()
      resolve(hasCome)
    }
    function check(): void {
      const { lastSyncedAt } = status.getSnapshot()
      // Not only a later time: the clock may have been set back.
      if (lastSyncedAt !== null && lastSyncedAt !== since) finish(true)
    }
    const timer = setTimeout(() => finish(false), NEWS_LIMIT_MS)
    const stopListening = status.subscribe(check)
    check()
  })
}
