import { showMessage } from '@fendles/app/base/frame/appMessage'
import { receipt } from '@fendles/core/wording/receipt'

/** Says that an unfinished note or task has been kept as a draft. */
export function tellKept(): void {
  showMessage({ kind: 'receipt', text: receipt({ did: 'Kept as a draft' }) })
}
