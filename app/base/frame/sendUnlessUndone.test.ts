import { beforeEach, expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot, getOffer, showMessage } from './appMessage'
import { sendUnlessUndone } from './sendUnlessUndone'

const undo = vi.fn()
const send = vi.fn(async () => {})

beforeEach(() => {
  vi.clearAllMocks()
  sendUnlessUndone({ did: 'Chat deleted', undo, send })
})

test('never sends a removal after an undo', () => {
  getOffer()?.onPress()
  clearMessage()
  expect(undo).toHaveBeenCalledOnce()
  expect(send).not.toHaveBeenCalled()
})

test('pressing Undo while the button fades out doesn’t undo a removal that was already sent', () => {
  const offer = getOffer()
  clearMessage()
  offer?.onPress()
  expect(send).toHaveBeenCalledOnce()
  expect(undo).not.toHaveBeenCalled()
  expect(getMessageSnapshot()?.text).toBe('Couldn’t undo that')
  clearMessage()
})

test('sends a removal only after its message has ended, even if an error covered it for a while', () => {
  showMessage({ kind: 'failure', text: 'Something else failed' })
  clearMessage()
  expect(send).not.toHaveBeenCalled()
  clearMessage()
  expect(send).toHaveBeenCalledOnce()
})
