import { useRef, useState } from 'react'
import { authErrorMessage } from './authErrorMessage'

type FormAction<Name extends string> = {
  /** The action that runs now. */
  busy: Name | null
  /** Why the last one failed. */
  error: string | null
  run(action: Name, work: () => Promise<unknown>): void
  clearError(): void
  /** What a field calls: an error is about what stood there before. */
  typing(set: (text: string) => void): (text: string) => void
}

/** Runs one action of a screen at a time, and keeps what the person must hear of it. */
export function useFormAction<Name extends string>(): FormAction<Name> {
  const [busy, setBusy] = useState<Name | null>(null)
  const [error, setError] = useState<string | null>(null)
  // Known at once: a second tap may come before the next drawing.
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
