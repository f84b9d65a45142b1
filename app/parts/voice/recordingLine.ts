import { VOICE_MAX_SECONDS } from '@fendles/core/limits/limits'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { isWithoutTranscriber } from './isWithoutTranscriber'
import type { VoiceProblem, VoiceState } from './recordVoice'

const COUNTDOWN_SECONDS = 30

const PROBLEMS: Record<VoiceProblem, string> = {
  refused: 'Microphone not allowed',
  'no microphone': 'No microphone found',
  'no room': 'This device is full',
}

export function recordingLine(state: VoiceState): string {
  const { problem, phase, seconds, transcriptLost } = state
  if (problem) return PROBLEMS[problem]
  if (phase === 'interrupted' || phase === 'paused') return 'Paused'
  if (phase === 'starting') return 'Starting'
  if (phase !== 'recording') return 'Finishing'
  const left = VOICE_MAX_SECONDS - seconds
  const parts = [
    state.isSilent ? 'Recording, but nothing is heard' : 'Recording',
    left <= COUNTDOWN_SECONDS && `${count(left, 'second')} left`,
    transcriptLost !== null && whenTranscriptComes(transcriptLost),
  ]
  return parts.filter((part) => part !== false).join(SEPARATOR)
}

function whenTranscriptComes(lost: unknown): string {
  if (isWithoutTranscriber(lost)) return 'sound only, this server can’t transcribe speech yet'
  return isAiConsentRequired(lost) ? 'sound only, AI is off' : 'the words follow later'
}
