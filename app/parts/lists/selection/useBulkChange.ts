import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { bulkUndoWording, bulkWording } from './bulkWording'
import { inSteps } from './inSteps'

/** Fewer than for notes, because changing a task or thing takes longer. */
export const THINGS_PER_STEP = 100

export type BulkChange<Id extends string, Change> = {
  stepSize: number
  /** Returns what was actually changed. */
  write(ids: readonly Id[]): Promise<readonly Change[]>
  /** Returns one entry for each item that was restored. */
  undo(changes: readonly Change[]): Promise<readonly unknown[]>
  /** "Archived 30" */
  did(changes: readonly Change[]): string
  /** Says who gained or lost access to notes. */
  accessLine?(changes: readonly Change[]): Promise<string | null>
  /** For the error message: "archive those". */
  verb: string
}

export type Progress = { done: number; total: number }

type Options<Change> = {
  idsOf(change: Change): readonly string[]
  onChanged(ids: readonly string[]): void
}

export function useBulkChange<AnyChange>({ idsOf, onChanged }: Options<AnyChange>) {
  const [progress, setProgress] = useState<Progress | null>(null)

  async function change<Id extends string, Change extends AnyChange>(
    ids: readonly Id[],
    bulk: BulkChange<Id, Change>,
  ): Promise<void> {
    const { write, did, accessLine, verb, stepSize } = bulk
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
        text: failure({ verb, detail: 'your selection is still here' }),
      })
      return
    }
    onChanged(changedIds)
    const access = await accessLine?.(changes)
    const wording = bulkWording(did(changes), { changed, unchanged: total - changed })
    // Returns the promise, so that the button stays busy: undoing takes a while for a whole library.
    const undo = () => takeBack(changes, changed, bulk)
    showMessage({
      kind: error === null ? 'receipt' : 'failure',
      text: access ? `${access} ${wording}` : wording,
      action: changed > 0 ? { label: ACTION.undo, onPress: undo } : null,
    })
  }

  return { change, progress }
}

async function takeBack<Change>(
  changes: readonly Change[],
  total: number,
  { undo, stepSize }: BulkChange<never, Change>,
): Promise<void> {
  // In reverse order, because later changes may depend on earlier ones.
  const { changes: restored, error } = await inSteps([...changes].reverse(), undo, { stepSize })
  if (error !== null)
    appLog.error('bulk_action_failed', { verb: 'undo that', cause: String(error) })
  showMessage(bulkUndoWording({ restored: restored.length, total }))
}
