/*
 * Shows a receipt message saying that something was kept as a draft.
 */
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { receipt } from '@fendles/core/wording/receipt'

export function showDraftSaved(): void {
  showMessage({ kind: 'receipt', text: receipt({ did: 'Kept as a draft' }) })
}
