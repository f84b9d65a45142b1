import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { appLog } from '../../frame/appLog'
import { showMessage } from '../../frame/appMessage'
import { bulkUndoWords, bulkWords } from './bulkWords'
import { inSteps } from './inSteps'
import type { BulkChange } from './noteChanges'

export type Progress = { done: number; total: number }

/** Changes many notes, says in one line what came of it, and offers the way back. */
export function useBulkNotes(onChanged: (noteIds: readonly string[]) => void) {
  const [progress, setProgress] = useState<Progress | null>(null)

  async function change<Change extends { noteId: string }>(
    noteIds: readonly string[],
    { write, undo, did, verb }: BulkChange<Change>,
  ): Promise<void> {
    const total = noteIds.length
    setProgress({ done: 0, total })
    const { changes, error } = await inSteps(noteIds, write, (done) => setProgress({ done, total }))
    setProgress(null)
    if (error !== null) appLog.error('bulk_action_failed', { verb, cause: String(error) })
    const changed = changes.length
    if (error !== null && changed === 0) {
      showMessage({
        kind: 'failure',
        text: failure({ verb, still: 'your selection is still here' }),
      })
      return
    }
    onChanged(changes.map(({ noteId }) => noteId))
    showMessage({
      kind: error === null ? 'receipt' : 'failure',
      text: bulkWords(did(changes), { changed, unchanged: total - changed }),
      action: changed > 0 ? { label: ACTION.undo, onPress: () => takeBack(changes, undo) } : null,
    })
  }

  return { change, progress }
}

async function takeBack<Change>(
  changes: readonly Change[],
  undo: (changes: readonly Change[]) => Promise<readonly unknown[]>,
): Promise<void> {
  const { changes: restored, error } = await inSteps(changes, undo, () => {})
  if (error !== null)
    appLog.error('bulk_action_failed', { verb: 'undo that', cause: String(error) })
  showMessage(bulkUndoWords({ restored: restored.length, asked: changes.length }))
}
