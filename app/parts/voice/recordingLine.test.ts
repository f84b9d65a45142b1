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
  ['says that it is recording', {}, 'Recording'],
  ['says that nothing is heard', { isSilent: true }, 'Recording, but nothing is heard'],
  [
    'says that the server can’t transcribe',
    { transcriptLost: refused(503, 'not_configured') },
    'Recording · sound only, this server can’t transcribe speech yet',
  ],
  [
    'says that AI is off',
    { transcriptLost: refused(403, 'ai_consent_required') },
    'Recording · sound only, AI is off',
  ],
  [
    'says that the transcript comes later',
    { transcriptLost: new Error('Closed') },
    'Recording · the words follow later',
  ],
  ['doesn’t mention the time limit before the last 30 seconds', { seconds: 1769 }, 'Recording'],
  ['says how much time is left', { seconds: 1799 }, 'Recording · 1 second left'],
  ['says that it is paused', { phase: 'interrupted' }, 'Paused'],
  [
    'says that the microphone isn’t allowed',
    { phase: 'interrupted', problem: 'refused' },
    'Microphone not allowed',
  ],
])('%s', (_title, change, line) => {
  expect(recordingLine({ ...recording, ...change })).toBe(line)
})
