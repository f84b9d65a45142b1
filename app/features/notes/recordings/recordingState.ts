import type { AiConsentState } from '@fendles/app/base/api/aiConsent'
import type { NoteRecordingRow } from '@fendles/client/reads/files/noteRecordings'
import {
  TRANSCRIPT_ERROR_AI_OFF,
  TRANSCRIPT_ERROR_NO_TRANSCRIBER,
} from '@fendles/core/recordings/transcriptErrors'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'

export type RecordingState =
  | { kind: 'transcript' }
  | { kind: 'working'; line: string }
  | { kind: 'none'; line: string; remedy: 'send' | 'transcribe' | 'settings' | null }

type Facts = Pick<
  NoteRecordingRow,
  'isSent' | 'transcriptStatus' | 'transcriptError' | 'upload' | 'problem'
>

/** The state of a recording's transcript, and what the person can do if there is none. */
export function recordingState(
  { isSent, transcriptStatus, transcriptError, upload, problem }: Facts,
  consent: AiConsentState,
): RecordingState {
  const none = (line: string, remedy: 'send' | 'transcribe' | 'settings' | null = null) =>
    ({ kind: 'none', line, remedy }) as const

  if (transcriptStatus === 'done') return { kind: 'transcript' }
  if (transcriptStatus === 'no_speech') return none('No speech was heard')
  if (upload === 'failed') {
    return none(failure({ verb: 'send', object: 'this recording', detail: problem ?? '' }), 'send')
  }
  if (consent === 'off') {
    return none(aiOff.needs('Transcribing recordings'), 'settings')
  }
  if (transcriptStatus !== 'failed') {
    const line = isSent ? TRANSCRIBING : 'The transcript follows once the recording is sent'
    return { kind: 'working', line }
  }
  if (transcriptError === TRANSCRIPT_ERROR_NO_TRANSCRIBER) return none(NO_TRANSCRIBER)
  if (transcriptError === TRANSCRIPT_ERROR_AI_OFF) {
    return none('AI was off when this was recorded', 'transcribe')
  }
  return none(
    failure({ verb: 'transcribe', object: 'this recording', detail: transcriptError ?? '' }),
    'transcribe',
  )
}

export const TRANSCRIBING = 'Transcribing'
export const NO_TRANSCRIBER = 'This server can’t transcribe speech yet'
