import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import { requestNoteFiling } from '@fendles/client/writes/notes/requestNoteFiling'
import type { NoteId } from '@fendles/core/ids/recordId'
import { aiOff } from '@fendles/core/wording/aiOff'
import { useState } from 'react'
import { useClient } from '../../../base/library/useClient'
import { useAiConsent } from '../../../base/person/aiConsent'
import { showAiOffMessage } from '../../../base/person/aiOffMessage'
import { clockNow } from '../../../base/platform/clock'
import { useOnline } from '../../../base/platform/useOnline'
import { isBeingFiled } from '../../../parts/notes/way/filingState'
import type { NoteWay } from '../../../parts/notes/way/noteWay'

/** Has the server file a note again. It isn't new any more, and yet on its way meanwhile. */
export function useFilingAgain(noteId: NoteId, { status, step }: FilingProgress) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const isOnline = useOnline()
  /** When the server heard of it, in milliseconds since 1970. */
  const [asked, setAsked] = useState<number | 'offline' | null>(null)
  if (asked === 'offline' && isOnline) setAsked(clockNow())

  function wayNow(): NoteWay | null {
    if (asked === null) return null
    if (asked === 'offline') return { kind: 'waiting' }
    return isBeingFiled({ status, step, begunAt: asked }, clockNow())
      ? { kind: 'sorting', step }
      : null
  }
  async function fileAgain(): Promise<void> {
    if (isAiOff) return showAiOffMessage(aiOff.needs('Sorting'))
    setAsked(isOnline ? clockNow() : 'offline')
    await client.write(requestNoteFiling, { noteId })
  }
  return { way: wayNow(), fileAgain }
}
