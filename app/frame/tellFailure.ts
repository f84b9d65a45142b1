import { failure } from '@fendles/core/wording/failure'
import { appLog } from './appLog'
import { showMessage } from './appMessage'

type Failed = { verb: string; object: string }

/** Gives whether a change was made. A failure has been told by then. */
export async function tellFailure(change: Promise<unknown>, failed: Failed): Promise<boolean> {
  try {
    await change
    return true
  } catch (error) {
    appLog.error('change.failed', { ...failed, cause: String(error) })
    showMessage({ kind: 'failure', text: failure(failed) })
    return false
  }
}
