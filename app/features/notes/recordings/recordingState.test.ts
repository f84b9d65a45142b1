import { expect, test } from 'vitest'
import { recordingState } from './recordingState'

const transcribing = {
  transcriptStatus: 'waiting',
  transcriptError: null,
  upload: null,
  problem: null,
}
const failed = { ...transcribing, transcriptStatus: 'failed' }

test.each([
  [
    'shows its transcript',
    { ...transcribing, transcriptStatus: 'done' },
    'off',
    'transcript',
    undefined,
  ],
  [
    'says that it is being sent',
    { ...transcribing, upload: 'waiting' },
    'allowed',
    'working',
    undefined,
  ],
  [
    'can be sent again after an error',
    { ...transcribing, upload: 'failed' },
    'allowed',
    'none',
    'send',
  ],
  ['says that it is being transcribed', transcribing, 'unknown', 'working', undefined],
  ['links to the settings while AI is off', transcribing, 'off', 'none', 'settings'],
  [
    'can be transcribed if AI was off before',
    { ...failed, transcriptError: 'ai_off' },
    'allowed',
    'none',
    'transcribe',
  ],
  [
    'offers nothing if the server can’t transcribe',
    { ...failed, transcriptError: 'no_transcriber' },
    'allowed',
    'none',
    null,
  ],
  [
    'can be transcribed again after an error',
    { ...failed, transcriptError: 'timeout' },
    'allowed',
    'none',
    'transcribe',
  ],
  [
    'says that there was no speech',
    { ...transcribing, transcriptStatus: 'no_speech' },
    'off',
    'none',
    null,
  ],
] as const)('a recording %s', (_what, facts, consent, kind, remedy) => {
  expect(recordingState(facts, consent)).toMatchObject(
    remedy === undefined ? { kind } : { kind, remedy },
  )
})
