import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import { requestNoteFiling } from '@fendles/client/writes/notes/requestNoteFiling'
import type { NoteId } from '@fendles/core/ids/recordId'
import { aiOff } from '@fendles/core/wording/aiOff'
import { useState } from 'react'
import { useClient } from '../../../base/library/useClient'
import { useAiConsent } from '../../../base/person/aiConsent'
import { showAiOffMessage } from '../../../base/person/aiOffMessage'
import { clockNow } from '../../../base/platform/clock'
import { isBeingFiled } from '../../../parts/notes/way/filingState'
import type { NoteWay } from '../../../parts/notes/way/noteWay'

/** Has the server file a note again. It isn't new any more, and yet on its way meanwhile. */
export function useFilingAgain(noteId: NoteId, { status, step }: FilingProgress) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const [askedAt, setAskedAt] = useState<number | null>(null)
  const isAtIt = askedAt !== null && isBeingFiled({ status, step, begunAt: askedAt }, clockNow())
  const way: NoteWay | null = isAtIt ? { kind: 'sorting', step } : null

  async function fileAgain(): Promise<void> {
    if (isAiOff) return showAiOffMessage(aiOff.needs('Sorting'))
    setAskedAt(clockNow())
    await client.write(requestNoteFiling, { noteId })
  }
  return { way, fileAgain }
}
