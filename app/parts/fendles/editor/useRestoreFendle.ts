import { KeptPrivateError } from '@fendles/app/base/api/KeptPrivateError'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { agreeToShow, everybodyToldOf } from '@fendles/app/parts/sharing/agreeToShow'
import { readFendleReturn } from '@fendles/client/reads/sharing/libraryChanges'
import type { FendleId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { usePutFendleBack } from '../fendleActions'
import { tryUntilDone } from './changeFendle'

type DeletedFendle = { id: FendleId; name: string }

/**
 * Gives the function that puts a deleted fendle back and tells how that went. It asks first where
 * others would see it, unless that was deleted just now.
 */
export function useRestoreFendle() {
  const client = useClient()
  const putBack = usePutFendleBack()
  return ({ id, name }: DeletedFendle, { isUndo = false } = {}): Promise<void> =>
    tryUntilDone(async () => {
      try {
        const change = await readFendleReturn(client.db, id)
        const told = isUndo ? await everybodyToldOf(client) : []
        await putBack(id, await agreeToShow(client, { change, confirm: 'Restore', told }))
      } catch (error) {
        if (error instanceof KeptPrivateError) return
        throw error
      }
      showMessage({ kind: 'receipt', text: receipt({ did: `Restored ${name}` }) })
    })
}
