import { showMessage } from '@fendles/app/base/frame/appMessage'
import { receipt } from '@fendles/core/wording/receipt'

/** For a note or a task that was begun, and waits for the person to go on. */
export function tellKept(): void {
  showMessage({ kind: 'receipt', text: receipt({ did: 'Kept as a draft' }) })
}
