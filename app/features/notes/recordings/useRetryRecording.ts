import { ApiError } from '@fendles/app/base/api/ApiError'
import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { isWithoutTranscriber } from '@fendles/app/parts/voice/isWithoutTranscriber'
import { retryFile } from '@fendles/client/writes/files/retryFile'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { NO_TRANSCRIBER } from './recordingState'
import type { NoteRecording } from './useNoteRecordings'

export function useRetryRecording({ id, updatedAt }: Pick<NoteRecording, 'id' | 'updatedAt'>) {
  const client = useClient()
  /**
   * The recording's `updatedAt` when the person asked for a new transcript. Until `updatedAt` changes, the recording
   * still has the old error.
   */
  const [retriedVersion, setRetriedVersion] = useState<string | null>(null)

  async function retry(remedy: 'send' | 'transcribe'): Promise<void> {
    if (remedy === 'send') {
      await succeedsOrShowsError(client.write(retryFile, id), NOT_SENT)
      return
    }
    setRetriedVersion(updatedAt)
    if (!(await transcribeAgain(id))) setRetriedVersion(null)
  }
  return { isRetryRequested: retriedVersion === updatedAt, retry }
}

async function transcribeAgain(id: string): Promise<boolean> {
  try {
    const { started } = await api.transcribeRecording(id)
    if (!started) showMessage({ kind: 'failure', text: NOT_STARTED })
    return started
  } catch (error) {
    const isUnderway = error instanceof ApiError && error.status === 409
    if (isUnderway) return true
    if (isAiConsentRequired(error)) {
      showAiOffMessage(aiOff.needs('Transcribing recordings'))
    } else {
      const text = isWithoutTranscriber(error) ? NO_TRANSCRIBER : NOT_STARTED
      showMessage({ kind: 'failure', text })
    }
    return false
  }
}

const NOT_SENT = failure({ verb: 'send', object: 'that recording' })
const NOT_STARTED = failure({ verb: 'start', object: 'writing down the words' })
