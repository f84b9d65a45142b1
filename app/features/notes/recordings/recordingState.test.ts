import { expect, test } from 'vitest'
import { recordingState } from './recordingState'

const heard = { transcriptStatus: 'waiting', transcriptError: null, upload: null, problem: null }
const failed = { ...heard, transcriptStatus: 'failed' }

test.each([
  ['its words', { ...heard, transcriptStatus: 'done' }, 'off', 'words', undefined],
  ['that it is on its way', { ...heard, upload: 'waiting' }, 'allowed', 'working', undefined],
  ['that it could not go', { ...heard, upload: 'failed' }, 'allowed', 'none', 'send'],
  ['that words are coming', heard, 'unknown', 'working', undefined],
  ['that AI is off', heard, 'off', 'none', 'settings'],
  ['that AI was off', { ...failed, transcriptError: 'ai_off' }, 'allowed', 'none', 'transcribe'],
  ['that nobody can', { ...failed, transcriptError: 'no_transcriber' }, 'allowed', 'none', null],
  ['what went wrong', { ...failed, transcriptError: 'timeout' }, 'allowed', 'none', 'transcribe'],
  ['silence', { ...heard, transcriptStatus: 'no_speech' }, 'off', 'none', null],
] as const)('a recording tells %s', (_what, facts, consent, kind, remedy) => {
  expect(recordingState(facts, consent)).toMatchObject(
    remedy === undefined ? { kind } : { kind, remedy },
  )
})
