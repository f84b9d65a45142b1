import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { closeKeyboard, KEYBOARD_SETTLE_MS, registerHiddenFocusRelease } from './closeKeyboard'
import { dismissKeyboardThen, KEYBOARD_HIDE_WAIT_MS } from './dismissKeyboardThen'

const phone = vi.hoisted(() => {
  const listeners = new Map<string, Set<() => void>>()
  return {
    keyboardUp: true,
    dismissals: 0,
    listeners,
    emit(event: string) {
      for (const listener of listeners.get(event) ?? []) listener()
    },
  }
})

vi.mock('react-native-keyboard-controller', () => ({
  KeyboardController: { dismiss: () => Promise.reject(new Error('no keyboard')) },
}))
vi.mock('react-native', () => ({
  Keyboard: {
    isVisible: () => phone.keyboardUp,
    dismiss: () => {
      phone.dismissals += 1
    },
    addListener(event: string, listener: () => void) {
      const listeners = phone.listeners.get(event) ?? new Set()
      phone.listeners.set(event, listeners.add(listener))
      return { remove: () => listeners.delete(listener) }
    },
  },
  TextInput: {
    State: { currentlyFocusedInput: () => null },
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(phone, { keyboardUp: true, dismissals: 0 })
})
afterEach(() => {
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
})

test('calls back immediately if no keyboard is open', () => {
  phone.keyboardUp = false
  const run = vi.fn()
  dismissKeyboardThen(run)
  expect(run).toHaveBeenCalledOnce()
})

test('calls back once, when the keyboard starts to close', () => {
  const run = vi.fn()
  dismissKeyboardThen(run)
  expect([run.mock.calls.length, phone.dismissals]).toEqual([0, 1])
  phone.emit('keyboardWillHide')
  expect(run).toHaveBeenCalledOnce()
  phone.emit('keyboardDidHide')
  expect(run).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(KEYBOARD_HIDE_WAIT_MS)
  expect(run).toHaveBeenCalledOnce()
})

test('stops waiting for a keyboard that never reports it has closed', () => {
  const run = vi.fn()
  dismissKeyboardThen(run)
  vi.advanceTimersByTime(KEYBOARD_HIDE_WAIT_MS)
  expect(run).toHaveBeenCalledOnce()
})

test('calls all registered functions that release the focus, even if one of them throws', () => {
  const release = vi.fn()
  const unregister = [
    registerHiddenFocusRelease(() => {
      throw new Error('gone')
    }),
    registerHiddenFocusRelease({ release, hidden: () => true }),
  ]
  closeKeyboard()
  expect([release.mock.calls.length, phone.dismissals]).toEqual([1, 1])
  vi.advanceTimersByTime(KEYBOARD_SETTLE_MS)
  expect([release.mock.calls.length, phone.dismissals]).toEqual([2, 2])
  for (const remove of unregister) remove()
  closeKeyboard()
  vi.advanceTimersByTime(KEYBOARD_SETTLE_MS)
  expect([release.mock.calls.length, phone.dismissals]).toEqual([2, 3])
})
