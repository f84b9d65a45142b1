import { api } from '@fendles/app/base/api/api'
import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useRef, useState } from 'react'
import { type FilingRun, idleRun, stopReason, withAnswer } from './filingRun'

/** Small enough that the line moves on every few seconds. */
const BATCH = 10
/** One press doesn't send a whole imported library to a model. */
const MAX_NOTES = 100

/** Asks the server to file loose notes, a few at a time, and tells how far it is. */
export function useFilingRun() {
  const client = useClient()
  const [run, setRun] = useState(idleRun)
  // Of two quick taps, the second comes before the button has gone.
  const isAtWork = useRef(false)

  async function file(noteIds: readonly NoteId[]): Promise<void> {
    const ids = noteIds.slice(0, MAX_NOTES)
    if (isAtWork.current || ids.length === 0) return
    isAtWork.current = true
    const begun: FilingRun = { ...idleRun, phase: 'running', total: ids.length }
    setRun(begun)
    // The server can't file a note that is only here yet.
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
  tell: (run: FilingRun) => void,
): Promise<FilingRun> {
  let now = begun
  try {
    for (let start = 0; start < ids.length; start += BATCH) {
      const { results } = await api.refileNotes(ids.slice(start, start + BATCH))
      now = withAnswer(now, results)
      tell(now)
    }
  } catch (error) {
    return { ...now, stoppedBy: stopReason(error) }
  }
  return now
}
