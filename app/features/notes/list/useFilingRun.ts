import { api } from '@fendles/app/base/api/api'
import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { useRef, useState } from 'react'
import { addResults, type FilingRun, idleRun, stopReason } from './filingRun'

/** How many notes to send at once. Small batches update the progress every few seconds. */
const BATCH_SIZE = 10
/** The most notes to file per press, so that a large imported library isn't sent to a model at once. */
const MAX_NOTES = 100

export function useFilingRun() {
  const client = useClient()
  const [run, setRun] = useState(idleRun)
  // Prevents a second run after a double tap, which can come before the button has disappeared.
  const isAtWork = useRef(false)

  async function file(noteIds: readonly NoteId[]): Promise<void> {
    const ids = noteIds.slice(0, MAX_NOTES)
    if (isAtWork.current || ids.length === 0) return
    isAtWork.current = true
    const begun: FilingRun = { ...idleRun, phase: 'running', total: ids.length }
    setRun(begun)
    // The server can only file notes that it has received.
    await client.send()
    const ended = await fileInBatches(begun, ids, setRun)
    isAtWork.current = false
    setRun({ ...ended, phase: 'done' })
  }

  return { run, file, dismiss: () => setRun(idleRun) }
}

async function fileInBatches(
  begun: FilingRun,
  ids: readonly NoteId[],
  onProgress: (progress: FilingRun) => void,
): Promise<FilingRun> {
  let run = begun
  try {
    for (const batch of batchesOf(ids, BATCH_SIZE)) {
      const { results } = await api.refileNotes(batch)
      run = addResults(run, results)
      onProgress(run)
    }
  } catch (error) {
    return { ...run, stoppedBy: stopReason(error) }
  }
  return run
}
