import { type RefreshedClient, type RefreshResult, refreshClient } from './refreshClient'

const MAX_RETRIES = 3

/**
 * Sends and downloads everything, so that phone and server have the same data. This includes what the app changes
 * automatically in the meantime, such as the colour of a new fendle.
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
