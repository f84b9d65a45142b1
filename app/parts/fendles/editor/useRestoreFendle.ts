import { showMessage } from '@fendles/app/base/frame/appMessage'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import { useClient } from '@fendles/app/base/library/useClient'
import { confirmSharing } from '@fendles/app/parts/sharing/confirmSharing'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFendleReturn } from '@fendles/client/reads/sharing/libraryChanges'
import { restoreDeletedFendle } from '@fendles/client/writes/fendles/restoreDeletedFendle'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { restoreOnServer } from '../restoreOnServer'
import { tryOrOfferRetry } from './changeFendle'

type DeletedFendle = { id: FendleId; name: string }

/**
 * Restores a deleted fendle. Needs the network if the server already knows about the deletion.
 * Asks first if people other than those in `known` would gain access.
 */
export function useRestoreFendle() {
  const client = useClient()
  return (fendle: DeletedFendle, known: readonly AccountId[] = []): Promise<void> =>
    tryOrOfferRetry(() => restoreAndTell(client, fendle, known))
}

async function restoreAndTell(
  client: LibraryClient,
  { id, name }: DeletedFendle,
  known: readonly AccountId[],
): Promise<void> {
  let isUnshared = false
  try {
    const change = await readFendleReturn(client.db, id)
    const told = await confirmSharing(client, { change, confirm: 'Restore', told: known })
    await restoreDeletedFendle(client, id, async (fendleId, body) => {
      const restored = await restoreOnServer(fendleId, body, told)
      isUnshared = restored.isUnshared
    })
  } catch (error) {
    if (error instanceof KeptPrivateError) return
    throw error
  }
  const detail = isUnshared ? 'it’s no longer shared' : undefined
  showMessage({ kind: 'receipt', text: receipt({ did: `Restored ${name}`, detail }) })
}
