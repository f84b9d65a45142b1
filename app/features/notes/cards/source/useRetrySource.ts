import type { NoteId } from '@fendles/core/ids/recordId'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { isAiConsentRequired } from '../../../../base/api/aiConsent'
import { api } from '../../../../base/api/api'
import { showMessage } from '../../../../base/frame/appMessage'
import { showAiOffMessage } from '../../../../base/person/aiOffMessage'

/** Has the server read a source again. `updatedAt` tells when the new reading has come. */
export function useRetrySource(noteId: NoteId, updatedAt: string) {
  const [isAsking, setAsking] = useState(false)
  const [retriedReading, setRetriedReading] = useState<string | null>(null)

  async function retry(): Promise<void> {
    setAsking(true)
    try {
      await api.retrySource(noteId)
      setRetriedReading(updatedAt)
    } catch (error) {
      if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading the source'))
      else showMessage({ kind: 'failure', text: RETRY_FAILED })
    }
    setAsking(false)
  }
  return { isAsking, isReadAgain: retriedReading === updatedAt, retry }
}

const RETRY_FAILED = failure({ verb: 'read', object: 'it again' })
