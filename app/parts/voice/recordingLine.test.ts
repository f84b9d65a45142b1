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

test.each<[Partial<VoiceState>, string]>([
  [{}, 'Recording'],
  [{ isSilent: true }, 'Recording, but nothing is heard'],
  [
    { transcriptLost: refused(503, 'not_configured') },
    'Recording · sound only, this server can’t transcribe speech yet',
  ],
  [{ transcriptLost: refused(403, 'ai_consent_required') }, 'Recording · sound only, AI is off'],
  [{ transcriptLost: new Error('Closed') }, 'Recording · the words follow later'],
  [{ seconds: 1769 }, 'Recording'],
  [{ seconds: 1799 }, 'Recording · 1 second left'],
  [{ phase: 'interrupted' }, 'Paused'],
  [{ phase: 'interrupted', problem: 'refused' }, 'Microphone not allowed'],
])('%j says “%s”', (change, line) => {
  expect(recordingLine({ ...recording, ...change })).toBe(line)
})
