import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from './appMessage'
import { type FailureWording, succeedsOrTells } from './succeedsOrTells'

type Told = {
  /** What was done: "Notes linked". */
  did: string
  /** Said once it is taken back, where that doesn't show by itself. */
  undone?: string
  undoFailed?: FailureWording
}

type Change<Changed> = Omit<Told, 'did'> & {
  did: string | ((changed: Changed) => string)
  /** Gives what `undo` needs to take it back. */
  change(): Promise<Changed>
  /** Null where there is no way back. */
  undo: ((changed: Changed) => Promise<unknown>) | null
  failed?: FailureWording
}

/** Changes something, says so and offers the way back. Null where it failed, which is told too. */
export async function changeWithUndo<Changed>(asked: Change<Changed>): Promise<Changed | null> {
  const { change, undo, failed, did, ...told } = asked
  const changing = change()
  if (!(await succeedsOrTells(changing, failed))) return null
  const changed = await changing
  const done = typeof did === 'string' ? did : did(changed)
  tellWithUndo({ ...told, did: done, undo: undo && (() => undo(changed)) })
  return changed
}

/** Says what was done, and offers the way back. */
export function tellWithUndo(told: Told & { undo: (() => Promise<unknown>) | null }): void {
  const { did, undo, undone, undoFailed = whyNotUndone } = told
  const takeBack = async (run: () => Promise<unknown>) => {
    const isBack = await succeedsOrTells(run(), undoFailed)
    if (isBack && undone) showMessage({ kind: 'receipt', text: undone })
  }
  const action = undo && { label: ACTION.undo, onPress: () => takeBack(undo) }
  showMessage({ kind: 'receipt', text: receipt({ did }), action })
}

export function whyNotUndone(error: unknown): string {
  const still = error instanceof ChangedSinceError ? 'it has changed since' : undefined
  return failure({ verb: 'undo', object: 'that', still })
}
