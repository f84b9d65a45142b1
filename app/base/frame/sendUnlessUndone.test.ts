import { UNDO_WINDOW_MS } from '@fendles/core/ids/limits'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getOffer, showMessage } from './appMessage'
import { sendUnlessUndone } from './sendUnlessUndone'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const undo = vi.fn()
const send = vi.fn(async () => {})

test('sends a removal when it can no longer be undone, and never after an undo', () => {
  sendUnlessUndone({ did: 'Chat deleted', undo, send })
  getOffer()?.onPress()
  vi.advanceTimersByTime(UNDO_WINDOW_MS)
  expect(undo).toHaveBeenCalledOnce()
  expect(send).not.toHaveBeenCalled()

  sendUnlessUndone({ did: 'Chat deleted', undo, send })
  showMessage({ kind: 'failure', text: 'Something else failed' })
  vi.advanceTimersByTime(UNDO_WINDOW_MS)
  expect(send).toHaveBeenCalledOnce()
  expect(getOffer()).toBeNull()
})
