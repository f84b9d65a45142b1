import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { FendleId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { usePutFendleBack } from '../fendleActions'
import { tryUntilDone } from './changeFendle'

/** Gives the function that puts a deleted fendle back and tells how that went. */
export function useRestoreFendle() {
  const putBack = usePutFendleBack()
  return ({ id, name }: { id: FendleId; name: string }): Promise<void> =>
    tryUntilDone(async () => {
      await putBack(id)
      showMessage({ kind: 'receipt', text: receipt({ did: `Restored ${name}` }) })
    })
}
