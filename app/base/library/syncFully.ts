import { type RefreshedClient, type RefreshResult, refreshClient } from './refreshClient'

const MAX_RETRIES = 3

/**
 * Sends and downloads everything, for operations that need phone and server to have the same data. Without this, the
 * server could refuse them just because the app had automatically changed something, such as a new fendle's colour.
 */
export async function syncFully(client: RefreshedClient): Promise<RefreshResult> {
  const result = await refreshClient(client)
  if (result.kind !== 'unsent_left') return result
  for (let tries = 0; tries < MAX_RETRIES; tries += 1) {
    const { sendable } = await client.flush()
    if (sendable === 0) return { kind: 'updated' }
  }
  return result
}
