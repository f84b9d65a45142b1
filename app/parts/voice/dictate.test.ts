import { expect, test, vi } from 'vitest'
import type { Hearing } from '../../base/platform/microphonePort'
import { dictate } from './dictate'

test('who goes on typing gets no more words, and the microphone is let go', async () => {
  const closeMicrophone = vi.fn()
  const onEnd = vi.fn()
  const dictation = dictate({
    openMicrophone: async (_hearing: Hearing) => closeMicrophone,
    askSession: () => new Promise(() => {}),
    onTranscript: () => {},
    onLevel: () => {},
    onEnding: () => {},
    onEnd,
  })
  await Promise.resolve()
  await Promise.resolve()
  dictation.leave()
  dictation.end()
  expect(closeMicrophone).toHaveBeenCalledTimes(1)
  expect(onEnd.mock.calls).toEqual([[null]])
})
