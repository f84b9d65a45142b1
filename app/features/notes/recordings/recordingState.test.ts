import { expect, test } from 'vitest'
import { recordingState } from './recordingState'

const transcribing = {
  isSent: 1,
  transcriptStatus: 'waiting',
  transcriptError: null,
  upload: null,
  problem: null,
}
const failed = { ...transcribing, transcriptStatus: 'failed' }

test.each([
  [
    'a recording shows its transcript',
    { ...transcribing, transcriptStatus: 'done' },
    'off',
    { kind: 'transcript' },
  ],
  [
    'a recording says that its transcript comes after it has been sent, on other devices too',
    { ...transcribing, isSent: 0 },
    'allowed',
    { kind: 'working', line: 'The transcript follows once the recording is sent' },
  ],
  [
    'a recording can be sent again after an error',
    { ...transcribing, upload: 'failed' },
    'allowed',
    { kind: 'none', remedy: 'send' },
  ],
  [
    'a recording says that it is being transcribed',
    transcribing,
    'unknown',
    { kind: 'working', line: 'Transcribing' },
  ],
  [
    'a recording links to the settings while AI is off',
    transcribing,
    'off',
    { kind: 'none', remedy: 'settings' },
  ],
  [
    'a recording can be transcribed if AI was off before',
    { ...failed, transcriptError: 'ai_off' },
    'allowed',
    { kind: 'none', remedy: 'transcribe' },
  ],
  [
    'a recording has no button if the server can’t transcribe',
    { ...failed, transcriptError: 'no_transcriber' },
    'allowed',
    { kind: 'none', remedy: null },
  ],
  [
    'a recording can be transcribed again after an error',
    { ...failed, transcriptError: 'timeout' },
    'allowed',
    { kind: 'none', remedy: 'transcribe' },
  ],
  [
    'a recording says that there was no speech',
    { ...transcribing, transcriptStatus: 'no_speech' },
    'off',
    { kind: 'none', line: 'No speech was heard', remedy: null },
  ],
] as const)('%s', (_what, facts, consent, state) => {
  expect(recordingState(facts, consent)).toMatchObject(state)
})
