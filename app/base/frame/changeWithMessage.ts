import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { announce } from '@fendles/design/messages/announce'
import { showMessage } from './appMessage'
import { type FailureWording, succeedsOrShowsError } from './succeedsOrShowsError'

type UndoMessages = {
  /** For example "Notes linked". */
  did: string
  /** What was changed, if `did` doesn't say it, so that screen readers can say what Undo would undo. */
  what?: string
  /**
   * Shown after an undo. Leave it out if people can see the effect anyway. Null if `undo` reports its result itself,
   * also when it fails.
   */
  undone?: string | null
  undoFailed?: FailureWording
}

type Change<Changed> = Omit<UndoMessages, 'did'> & {
  did: string | ((changed: Changed) => string)
  change(): Promise<Changed>
  /** Without it, the message has no Undo button. */
  undo?: ((changed: Changed) => Promise<unknown>) | null
  failed?: FailureWording
}

/** Returns null if the change failed, after showing an error. */
export async function changeWithMessage<Changed>(
  options: Change<Changed>,
): Promise<Changed | null> {
  const { change, undo, failed, did, ...messages } = options
  const changing = change()
  if (!(await succeedsOrShowsError(changing, failed))) return null
  const changed = await changing
  const done = typeof did === 'string' ? did : did(changed)
  tellWithUndo({ ...messages, did: done, undo: undo ? () => undo(changed) : null })
  return changed
}

export function tellWithUndo(
  messages: UndoMessages & { undo: (() => Promise<unknown>) | null },
): void {
  const { did, what, undo, undone, undoFailed = whyNotUndone } = messages
  const undoAndReport = async (run: () => Promise<unknown>) => {
    if (!(await succeedsOrShowsError(run(), undoFailed))) return
    if (undone) showMessage({ kind: 'receipt', text: undone })
    else if (undone === undefined) announce('Undone')
  }
  const action = undo && {
    label: ACTION.undo,
    spokenLabel: what && `${ACTION.undo}: ${what}`,
    onPress: () => undoAndReport(undo),
  }
  showMessage({ kind: 'receipt', text: receipt({ did }), action })
}

export function whyNotUndone(error: unknown): string {
  const reason = error instanceof ChangedSinceError ? 'it has changed since' : undefined
  return failure({ verb: 'undo', object: 'that', detail: reason })
}
