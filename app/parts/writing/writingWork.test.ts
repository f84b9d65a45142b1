import { newId } from '@fendles/core/ids/recordId'
import { expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot } from '../../base/frame/appMessage'
import { startWriting } from './writingWork'

vi.mock('@fendles/design/motion/haptics', () => ({ haptic() {} }))

test.each([
  ['waits for the person', true, 'The writing tool has an answer'],
  ['is for nobody once the note is gone', false, undefined],
])('an answer that comes after the sheet has closed %s', async (_, isThere, told) => {
  clearMessage()
  await startWriting(newId(), {
    wish: { action: 'summary' },
    work: async () => {
      const answer = { mode: 'replace', action: 'summary', result: 'Tea', generatedAt: '' } as const
      return { kind: 'answer', answer, lines: [], takenOut: [] }
    },
    isThere: async () => isThere,
    goBack() {},
  })
  expect(getMessageSnapshot()?.text).toBe(told)
})
