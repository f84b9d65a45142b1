import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'

/** After a retry, `isBeingReadAgain` is true until the source's new status arrives through sync. */
export function useRetrySource(noteId: NoteId, sourceUpdatedAt: string) {
  const [isAsking, setAsking] = useState(false)
  const [retriedVersion, setRetriedVersion] = useState<string | null>(null)

  async function retry(): Promise<void> {
    setAsking(true)
    try {
      await api.retrySource(noteId)
      setRetriedVersion(sourceUpdatedAt)
    } catch (error) {
      if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading the source'))
      else showMessage({ kind: 'failure', text: RETRY_FAILED })
    }
    setAsking(false)
  }
  return { isAsking, isBeingReadAgain: retriedVersion === sourceUpdatedAt, retry }
}

const RETRY_FAILED = failure({ verb: 'read', object: 'it again' })
