import { expect, test } from 'vitest'
import { recordingState } from './recordingState'

const heard = { transcriptStatus: 'waiting', transcriptError: null, upload: null, problem: null }
const failed = { ...heard, transcriptStatus: 'failed' }

test.each([
  ['shows its transcript', { ...heard, transcriptStatus: 'done' }, 'off', 'transcript', undefined],
  ['says that it is being sent', { ...heard, upload: 'waiting' }, 'allowed', 'working', undefined],
  ['can be sent again after an error', { ...heard, upload: 'failed' }, 'allowed', 'none', 'send'],
  ['says that it is being transcribed', heard, 'unknown', 'working', undefined],
  ['links to the settings while AI is off', heard, 'off', 'none', 'settings'],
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
    { ...heard, transcriptStatus: 'no_speech' },
    'off',
    'none',
    null,
  ],
] as const)('a recording %s', (_what, facts, consent, kind, remedy) => {
  expect(recordingState(facts, consent)).toMatchObject(
    remedy === undefined ? { kind } : { kind, remedy },
  )
})
