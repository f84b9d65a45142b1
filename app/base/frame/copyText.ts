import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from './appMessage'
import { putOnClipboard } from './putOnClipboard'
import { succeedsOrShowsError } from './succeedsOrShowsError'

export async function copyText(
  text: string,
  { did, object }: { did: string; object: string },
): Promise<void> {
  const copying = putOnClipboard(text)
  if (!(await succeedsOrShowsError(copying, failure({ verb: 'copy', object })))) return
  showMessage({ kind: 'receipt', text: receipt({ did }) })
}
