import { newId } from '@fendles/core/ids/recordId'
import { expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot } from '../../base/frame/appMessage'
import { proposalForAnswer } from './aiProposal'
import { startWriting } from './writingWork'

vi.mock('@fendles/design/motion/haptics', () => ({ haptic() {} }))

test.each([
  ['waits for the person', 'Tea', true, 'The writing tool has an answer'],
  ['says so if it has no words', '', true, 'This note is already too short to summarise.'],
  ['is for nobody once the note is gone', 'Tea', false, undefined],
])('an answer that comes after the sheet has closed %s', async (_, result, isThere, told) => {
  clearMessage()
  await startWriting(newId(), {
    wish: { action: 'summary' },
    work: async () =>
      proposalForAnswer({ mode: 'replace', action: 'summary', result, generatedAt: '' }),
    isThere: async () => isThere,
    goBack() {},
  })
  expect(getMessageSnapshot()?.text).toBe(told)
})
