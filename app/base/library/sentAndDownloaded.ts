import { type RefreshedClient, type RefreshResult, refreshClient } from './refreshClient'

const MORE_TRIES = 3

/**
 * Brings phone and server to the same state, for work that needs them to be. The app writes by
 * itself too, a new fendle's colour for instance, and nobody should be refused for that.
 */
export async function sentAndDownloaded(client: RefreshedClient): Promise<RefreshResult> {
  const result = await refreshClient(client)
  if (result.kind !== 'unsent_left') return result
  for (let tries = 0; tries < MORE_TRIES; tries += 1) {
    const { sendable } = await client.flush()
    if (sendable === 0) return { kind: 'updated' }
  }
  return result
}
