import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { expect, test, vi } from 'vitest'
import type { Hearing } from '../../base/platform/sound/microphonePort'
import { dictate, LastWordsLostError } from './dictate'

test.each([
  ['dictation is cancelled', 'cancel'],
  ['the library closes', 'close'],
])('turns off the microphone and ends without an error when %s', async (_when, how) => {
  const closeMicrophone = vi.fn()
  const onEnd = vi.fn()
  let close = async () => {}
  const dictation = dictate({
    client: {
      saveBeforeClosing(save) {
        close = save
        return () => {}
      },
    },
    openMicrophone: async (_hearing: Hearing) => closeMicrophone,
    askSession: () => new Promise(() => {}),
    onTranscript: () => {},
    onLevel: () => {},
    onEnding: () => {},
    onEnd,
  })
  await Promise.resolve()
  await Promise.resolve()
  if (how === 'cancel') dictation.cancel()
  else await close()
  dictation.end()
  expect(closeMicrophone).toHaveBeenCalledTimes(1)
  expect(onEnd.mock.calls).toEqual([[null]])
})

test('says so when the words didn’t arrive', async () => {
  const onEnd = vi.fn()
  const dictation = dictate({
    client: { saveBeforeClosing: () => () => {} },
    openMicrophone: async ({ onSound }) => {
      onSound(new Int16Array(TRANSCRIBE_SAMPLE_RATE))
      return () => {}
    },
    // The server never answers.
    askSession: () => new Promise(() => {}),
    onTranscript: () => {},
    onLevel: () => {},
    onEnding: () => {},
    onEnd,
  })
  dictation.end()
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledWith(expect.any(LastWordsLostError)))
})
