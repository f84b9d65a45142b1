import { beforeEach, expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot } from './appMessage'
import { deleteWithUndo } from './deleteWithUndo'

vi.mock('@fendles/design/motion/haptics')

const words = { removed: 'Gone', removeFailed: 'Still here', undone: 'Back', undoFailed: 'Lost' }
const shown = () => getMessageSnapshot()?.text
const fail = () => Promise.reject(new Error('database is locked'))

beforeEach(() => {
  clearMessage()
  vi.spyOn(console, 'error').mockReturnValue()
})

test.each([
  ['undone', async () => {}, 'Back'],
  ['not undone', fail, 'Lost'],
])('what was removed can be brought back: %s', async (_how, answer, said) => {
  const undo = vi.fn(answer)
  const outcome = await deleteWithUndo({ remove: async () => 'note', undo, words })
  expect([outcome, shown()]).toEqual(['removed', 'Gone'])

  // As the host of the message does it.
  getMessageSnapshot()?.action?.onPress()
  clearMessage()
  await vi.waitFor(() => expect(shown()).toBe(said))
  expect(undo).toHaveBeenCalledWith('note')
})

test('a failed removal offers nothing', async () => {
  const onRemoved = vi.fn()
  expect(await deleteWithUndo({ remove: fail, undo: fail, words, onRemoved })).toBe('failed')
  expect(getMessageSnapshot()).toMatchObject({ text: 'Still here', action: null })
  expect(onRemoved).not.toHaveBeenCalled()
})
