import { useRef, useState } from 'react'
import { authErrorMessage } from './authErrorMessage'

type FormAction<Name extends string> = {
  busy: Name | null
  error: string | null
  run(action: Name, work: () => Promise<unknown>): void
  clearError(): void
  /** Wraps a field's `onChangeText`. Typing removes the error, which refers to the previous text. */
  typing(set: (text: string) => void): (text: string) => void
}

export function useFormAction<Name extends string>(): FormAction<Name> {
  const [busy, setBusy] = useState<Name | null>(null)
  const [error, setError] = useState<string | null>(null)
  // A ref, because a second tap can come before the next render.
  const isRunning = useRef(false)

  async function perform(action: Name, work: () => Promise<unknown>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(action)
    setError(null)
    try {
      await work()
    } catch (failure) {
      setError(authErrorMessage(failure))
    }
    isRunning.current = false
    setBusy(null)
  }

  return {
    busy,
    error,
    run: (action, work) => void perform(action, work),
    clearError: () => setError(null),
    typing: (set) => (text) => {
      setError(null)
      set(text)
    },
  }
}
