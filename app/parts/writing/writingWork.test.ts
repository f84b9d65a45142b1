import { newId } from '@fendles/core/ids/recordId'
import { expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot } from '../../base/frame/appMessage'
import { proposalForAnswer } from './aiProposal'
import { startWriting } from './writingWork'

vi.mock('@fendles/design/motion/haptics', () => ({ haptic() {} }))

test.each([
  ['an answer is offered in a message', 'Tea', true, 'The writing tool has an answer'],
  [
    'a message explains why the answer is empty',
    '',
    true,
    'This note is already too short to summarise.',
  ],
  ['an answer is dropped if the note was deleted', 'Tea', false, undefined],
])('after the sheet has closed, %s', async (_case, result, isThere, message) => {
  clearMessage()
  await startWriting(newId(), {
    request: { action: 'summary' },
    work: async () =>
      proposalForAnswer({ mode: 'replace', action: 'summary', result, generatedAt: '' }),
    isThere: async () => isThere,
    goBack() {},
  })
  expect(getMessageSnapshot()?.text).toBe(message)
})
