import { NOTHING_HEARD } from '@fendles/core/recordings/liveTranscript'
import { expect, test } from 'vitest'
import { ApiError } from '../../base/api/ApiError'
import { recordingLine } from './recordingLine'
import type { VoiceState } from './recordVoice'

const recording: VoiceState = {
  phase: 'recording',
  problem: null,
  seconds: 5,
  isSilent: false,
  liveTranscript: NOTHING_HEARD,
  transcriptLost: null,
}
const refused = (status: number, error: string) => new ApiError('', 'http', status, { error })

test.each<[string, Partial<VoiceState>, string]>([
  ['that it is recording', {}, 'Recording'],
  ['that nothing is heard', { isSilent: true }, 'Recording, but nothing is heard'],
  [
    'that the server can’t transcribe',
    { transcriptLost: refused(503, 'not_configured') },
    'Recording · sound only, this server can’t transcribe speech yet',
  ],
  [
    'that AI is off',
    { transcriptLost: refused(403, 'ai_consent_required') },
    'Recording · sound only, AI is off',
  ],
  [
    'that the transcript comes later',
    { transcriptLost: new Error('Closed') },
    'Recording · the words follow later',
  ],
  ['no time limit until the last 30 seconds', { seconds: 1769 }, 'Recording'],
  ['how much time is left', { seconds: 1799 }, 'Recording · 1 second left'],
  ['that it is paused', { phase: 'interrupted' }, 'Paused'],
  [
    'that the microphone isn’t allowed',
    { phase: 'interrupted', problem: 'refused' },
    'Microphone not allowed',
  ],
])('says %s', (_what, change, line) => {
  expect(recordingLine({ ...recording, ...change })).toBe(line)
})
