import { haptic } from '@fendles/design/motion/haptics'
import { beforeEach, expect, test, vi } from 'vitest'
import { usageEvents } from '../reports/usageEvents'
import {
  clearMessage,
  enterFootScope,
  forgetMessages,
  getMessageSnapshot,
  showMessage,
  subscribeMessage,
} from './appMessage'

vi.mock('@fendles/design/motion/haptics')
vi.mock('../reports/usageEvents')

beforeEach(() => {
  clearMessage()
  vi.mocked(haptic).mockClear()
})

test('vibrates once for a failure, and doesn’t replace it with “saved”', () => {
  const texts: (string | undefined)[] = []
  const stop = subscribeMessage(() => texts.push(getMessageSnapshot()?.text))
  showMessage({ kind: 'failure', text: 'failed' })
  showMessage({ kind: 'receipt', text: 'saved' })
  clearMessage()
  stop()
  showMessage({ kind: 'receipt', text: 'saved' })
  expect(texts).toEqual(['failed', undefined])
  expect(haptic).toHaveBeenCalledExactlyOnceWith('messageFailure')
  expect(usageEvents.track).toHaveBeenCalledOnce()
})

test('removes all messages before the next person signs in', () => {
  showMessage({ kind: 'receipt', text: 'deleted', action: { label: 'Undo', onPress() {} } })
  showMessage({ kind: 'failure', text: 'failed' })
  forgetMessages()
  expect(getMessageSnapshot()).toBeNull()
})

test('shows messages at the bottom while a screen asks for it', () => {
  const sideOf = (side?: 'top') => {
    showMessage({ kind: 'receipt', text: 'saved', side })
    return getMessageSnapshot()?.side
  }
  const [leaveFirst, leaveSecond] = [enterFootScope(), enterFootScope()]
  leaveFirst()
  leaveFirst()
  expect([sideOf(), sideOf('top')]).toEqual(['foot', 'top'])
  leaveSecond()
  expect(sideOf()).toBe('top')
})
