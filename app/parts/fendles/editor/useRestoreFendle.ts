import { showMessage } from '@fendles/app/base/frame/appMessage'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import { useClient } from '@fendles/app/base/library/useClient'
import { confirmSharing } from '@fendles/app/parts/sharing/confirmSharing'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readFendleReturn } from '@fendles/client/reads/sharing/libraryChanges'
import { restoreDeletedFendle } from '@fendles/client/writes/fendles/restoreDeletedFendle'
import type { AccountId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import type { Fendle } from '../fendleReads'
import { restoreOnServer } from '../restoreOnServer'
import { tryOrOfferRetry } from './changeFendle'

type Deleted = Pick<Fendle, 'id' | 'name'>

/**
 * Restores a deleted fendle. Needs the network if the server already knows about the deletion. Asks for confirmation
 * first if people who aren't in `told` would gain access.
 */
export function useRestoreFendle() {
  const client = useClient()
  return (fendle: Deleted, told: readonly AccountId[] = []): Promise<void> =>
    tryOrOfferRetry(() => restoreAndTell(client, fendle, told))
}

async function restoreAndTell(
  client: LibraryClient,
  { id, name }: Deleted,
  told: readonly AccountId[],
): Promise<void> {
  let isUnshared = false
  try {
    const change = await readFendleReturn(client.db, id)
    const allTold = await confirmSharing(client, { change, confirm: 'Restore', told })
    await restoreDeletedFendle(client, id, async (fendleId, body) => {
      const restored = await restoreOnServer(fendleId, body, allTold)
      isUnshared = restored.isUnshared
    })
  } catch (error) {
    if (error instanceof KeptPrivateError) return
    throw error
  }
  const detail = isUnshared ? 'it’s no longer shared' : undefined
  showMessage({ kind: 'receipt', text: receipt({ did: `Restored ${name}`, detail }) })
}
