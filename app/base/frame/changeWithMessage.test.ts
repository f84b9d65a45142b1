import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import { beforeEach, expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot, setActing } from './appMessage'
import { changeWithMessage } from './changeWithMessage'

vi.mock('@fendles/design/motion/haptics')

const shown = () => getMessageSnapshot()?.text
const fail = () => Promise.reject(new Error('database is locked'))

beforeEach(() => {
  clearMessage()
  vi.spyOn(console, 'error').mockReturnValue()
})

test.each([
  ['the undo succeeded', async () => {}, 'Restored'],
  ['the undo failed', fail, 'Couldn’t undo that'],
  [
    'the note has changed since',
    () => Promise.reject(new ChangedSinceError()),
    'Couldn’t undo that · it has changed since',
  ],
])('offers Undo, and reports that %s', async (_case, answer, message) => {
  const undo = vi.fn(answer)
  const change = async () => 'note'
  expect(await changeWithMessage({ change, undo, did: 'Gone', undone: 'Restored' })).toBe('note')
  expect(shown()).toBe('Gone')

  // Presses Undo, as `ToastHost` does.
  const offer = getMessageSnapshot()
  setActing(offer?.token ?? 0, true)
  await offer?.action?.onPress()
  expect(undo).toHaveBeenCalledWith('note')
  expect(shown()).toBe(message)
})

test('shows an error without Undo if the change failed', async () => {
  expect(
    await changeWithMessage({ change: fail, undo: fail, did: 'Gone', failed: 'Still here' }),
  ).toBe(null)
  expect(getMessageSnapshot()).toMatchObject({ text: 'Still here', action: null })
})
