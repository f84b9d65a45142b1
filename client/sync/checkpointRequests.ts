import { z } from 'zod'
import type { LibrarySession, LibraryWorker } from './libraryWorker'
import type { SyncToken } from './syncTokens'
import { withTimeLimit } from './withTimeLimit'

declare module '@powersync/common' {
  interface CommonPowerSyncDatabase {
    /** Exists on all platforms, but is missing from the engine's types. */
    readonly bucketStorageAdapter: {
      updateLocalTarget(ask: () => Promise<string>): Promise<boolean>
    }
  }
}

export type CheckpointOptions = Pick<LibrarySession, 'api' | 'db'> & {
  /** The last token fetched for the stream; null before the first. */
  token(): Pick<SyncToken, 'endpoint' | 'token'> | null
}

const REQUEST_TIMEOUT_MS = 15_000
const answerSchema = z.object({ data: z.object({ write_checkpoint: z.string() }) })

/** Asks the server for a checkpoint, which it also sends through the sync stream. Null if there is no token yet. */
export async function requestCheckpoint(
  { api, db, token }: CheckpointOptions,
  signal: AbortSignal,
): Promise<Response | null> {
  const latest = token()
  if (!latest) return null
  const id = encodeURIComponent(await db.powersync.getClientId())
  const url = `${latest.endpoint}/write-checkpoint2.json?client_id=${id}`
  return (api.fetch ?? fetch)(url, { headers: { authorization: `Token ${latest.token}` }, signal })
}

/**
 * After an upload, the sync engine asks for a checkpoint and waits for the response forever. If the connection died
 * meanwhile, nothing more would be sent or downloaded until the app restarts. So this sends the request instead, with
 * a timeout, after which the engine retries.
 */
export function limitCheckpointRequests(
  options: CheckpointOptions & Pick<LibrarySession, 'signal'>,
  ms = REQUEST_TIMEOUT_MS,
): LibraryWorker {
  const storage = options.db.powersync.bucketStorageAdapter
  const { updateLocalTarget } = storage
  const limit = { ms, signal: options.signal }
  return {
    start() {
      storage.updateLocalTarget = (ask) =>
        updateLocalTarget.call(storage, () =>
          withTimeLimit(limit, async (stopping) => {
            const response = await requestCheckpoint(options, stopping)
            // If the token isn't valid, the engine has to ask, because that makes it fetch a new one.
            if (!response?.ok) return ask()
            return answerSchema.parse(await response.json()).data.write_checkpoint
          }),
        )
    },
    stop() {
      storage.updateLocalTarget = updateLocalTarget
    },
  }
}
