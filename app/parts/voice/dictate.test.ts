import { expect, test, vi } from 'vitest'
import type { Hearing } from '../../base/platform/microphonePort'
import { dictate } from './dictate'

test.each([
  ['who goes on typing', 'leave'],
  ['a library that closes', 'close'],
])('%s gets no more words, and the microphone is let go', async (_who, how) => {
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
  if (how === 'leave') dictation.leave()
  else await close()
  dictation.end()
  expect(closeMicrophone).toHaveBeenCalledTimes(1)
  expect(onEnd.mock.calls).toEqual([[null]])
})
