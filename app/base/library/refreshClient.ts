import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { waitForSync } from './waitForSync'

export type RefreshResult = { kind: 'updated' | 'offline' | 'not_answering' | 'unsent_left' }

const REFRESH_TIMEOUT_MS = 8000

export type RefreshedClient = Pick<LibraryClient, 'status' | 'send' | 'reconnect' | 'flush'>

/** Sends pending changes and downloads everything new. */
export async function refreshClient(client: RefreshedClient): Promise<RefreshResult> {
  const status = client.status.getSnapshot
  if (status().network === 'offline') return { kind: 'offline' }
  await client.send()
  const before = status().lastSyncedAt
  await client.reconnect()
  if (!(await waitForSync(client, REFRESH_TIMEOUT_MS, before))) {
    return { kind: status().network === 'offline' ? 'offline' : 'not_answering' }
  }
  // Drafts and refused changes don't count, because they are never sent automatically.
  const { sendable } = await client.flush()
  return { kind: sendable > 0 ? 'unsent_left' : 'updated' }
}
