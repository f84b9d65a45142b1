import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { bulkUndoWording, bulkWording } from './bulkWording'
import { inSteps } from './inSteps'

/** Tasks and saved things have more to follow up than notes. */
export const THINGS_A_STEP = 100

/** Something that can be done to many rows at once. */
export type BulkChange<Id extends string, Change> = {
  /** How many go into one step. The bar tells of each step. */
  stepSize: number
  /** Gives what really changed. */
  write(ids: readonly Id[]): Promise<readonly Change[]>
  /** Gives an entry for each row that it could take back. */
  undo(changes: readonly Change[]): Promise<readonly unknown[]>
  /** "Archived 30" */
  did(changes: readonly Change[]): string
  /** Who sees more or fewer notes since then. */
  sight?(changes: readonly Change[]): Promise<string | null>
  /** What couldn't be done if it fails: "archive those". */
  verb: string
}

export type Progress = { done: number; total: number }

type Options<Change> = {
  /** The picked rows that a change dealt with. */
  idsOf(change: Change): readonly string[]
  onChanged(ids: readonly string[]): void
}

/** Changes many rows, says in one line what came of it, and offers the way back. */
export function useBulkChange<AnyChange>({ idsOf, onChanged }: Options<AnyChange>) {
  const [progress, setProgress] = useState<Progress | null>(null)

  async function change<Id extends string, Change extends AnyChange>(
    ids: readonly Id[],
    bulk: BulkChange<Id, Change>,
  ): Promise<void> {
    const { write, did, sight, verb, stepSize } = bulk
    const total = ids.length
    const onProgress = (done: number) => setProgress({ done, total })
    onProgress(0)
    const { changes, error } = await inSteps(ids, write, { stepSize, onProgress })
    setProgress(null)
    if (error !== null) appLog.error('bulk_action_failed', { verb, cause: String(error) })
    const changedIds = changes.flatMap(idsOf)
    const changed = changedIds.length
    if (error !== null && changed === 0) {
      showMessage({
        kind: 'failure',
        text: failure({ verb, still: 'your selection is still here' }),
      })
      return
    }
    onChanged(changedIds)
    const seen = await sight?.(changes)
    const wording = bulkWording(did(changes), { changed, unchanged: total - changed })
    // The message shows that this is at work, which takes a while for a whole library.
    const undo = () => takeBack(changes, changed, bulk)
    showMessage({
      kind: error === null ? 'receipt' : 'failure',
      text: seen ? `${seen} ${wording}` : wording,
      action: changed > 0 ? { label: ACTION.undo, onPress: undo } : null,
    })
  }

  return { change, progress }
}

async function takeBack<Change>(
  changes: readonly Change[],
  asked: number,
  { undo, stepSize }: BulkChange<never, Change>,
): Promise<void> {
  // The last one first: what an earlier change left is only there again without the later ones.
  const { changes: restored, error } = await inSteps([...changes].reverse(), undo, { stepSize })
  if (error !== null)
    appLog.error('bulk_action_failed', { verb: 'undo that', cause: String(error) })
  showMessage(bulkUndoWording({ restored: restored.length, asked }))
}
