import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noticeHolds } from './pressAndHold'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a second finger cancels a long press, and so does lifting the finger', () => {
  const element = new EventTarget() as HTMLElement
  const hold = vi.fn(() => true)
  noticeHolds(element, hold)
  const touch = (isPrimary: boolean) =>
    element.dispatchEvent(
      Object.assign(new Event('pointerdown'), { pointerType: 'touch', isPrimary }),
    )
  touch(true)
  touch(false)
  vi.runAllTimers()
  touch(true)
  // If the element is replaced during the press, it gets no "pointerup".
  element.dispatchEvent(new Event('touchend'))
  vi.runAllTimers()
  expect(hold).not.toHaveBeenCalled()
  touch(true)
  vi.runAllTimers()
  expect(hold).toHaveBeenCalledOnce()
})
