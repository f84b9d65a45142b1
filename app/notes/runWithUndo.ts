import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'

type Change<Changed> = {
  /** Gives what `undo` needs to take it back. */
  write(): Promise<Changed>
  undo(changed: Changed): Promise<unknown>
  /** What was done: "Notes linked". */
  did: string
  /** What the person reads if it fails: "Couldn’t link these notes". */
  failed: string | ((error: unknown) => string)
}

/** Changes something, says so and offers the way back. Null where it failed, which is told too. */
export async function runWithUndo<Changed>(change: Change<Changed>): Promise<Changed | null> {
  const { write, undo, did, failed } = change
  let changed: Changed
  try {
    changed = await write()
  } catch (error) {
    appLog.error('run_with_undo.write', { cause: String(error) })
    showMessage({ kind: 'failure', text: typeof failed === 'string' ? failed : failed(error) })
    return null
  }
  const takeBack = async () => {
    try {
      await undo(changed)
    } catch (error) {
      appLog.error('run_with_undo.undo', { cause: String(error) })
      const still = error instanceof ChangedSinceError ? 'it has changed since' : undefined
      showMessage({ kind: 'failure', text: failure({ verb: 'undo', object: 'that', still }) })
    }
  }
  // The offer goes with the press.
  const action = { label: ACTION.undo, onPress: () => void takeBack() }
  showMessage({ kind: 'receipt', text: receipt({ did }), action })
  return changed
}
