import { retryFile } from '@fendles/client/writes/files/retryFile'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { ApiError } from '../api/ApiError'
import { isAiConsentRequired } from '../api/aiConsent'
import { api } from '../api/api'
import { showMessage } from '../frame/appMessage'
import { useClient } from '../library/useClient'
import { showAiOffMessage } from '../person/aiOffMessage'
import { isWithoutTranscriber } from '../voice/isWithoutTranscriber'
import { NO_TRANSCRIBER } from './recordingState'
import type { NoteRecording } from './useNoteRecordings'

/** Sends a recording again, or has its words written down again. */
export function useRetryRecording({ id, updatedAt }: Pick<NoteRecording, 'id' | 'updatedAt'>) {
  const client = useClient()
  /** Until the row has changed since, its old failure is no news. */
  const [askedAt, setAskedAt] = useState<string | null>(null)

  async function retry(remedy: 'send' | 'transcribe'): Promise<void> {
    if (remedy === 'send') {
      await client.write(retryFile, id)
      return
    }
    setAskedAt(updatedAt)
    const problem = await transcribeAgain(id)
    if (problem) setAskedAt(null)
    problem?.()
  }
  return { isAsked: askedAt === updatedAt, retry }
}

/** Gives what tells the person why it can't be. */
async function transcribeAgain(id: string): Promise<(() => void) | null> {
  const tell = (text: string) => () => showMessage({ kind: 'failure', text })
  try {
    const { started } = await api.transcribeRecording(id)
    return started ? null : tell(NOT_STARTED)
  } catch (error) {
    // It is being done already.
    if (error instanceof ApiError && error.status === 409) return null
    if (isAiConsentRequired(error)) {
      return () => showAiOffMessage(aiOff.needs('Writing down recordings'))
    }
    return tell(isWithoutTranscriber(error) ? NO_TRANSCRIBER : NOT_STARTED)
  }
}

const NOT_STARTED = failure({ verb: 'start', object: 'writing down the words' })
