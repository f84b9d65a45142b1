import { useEffect, useRef } from 'react'
import { announce } from './announce'

/** Announces how something ended that the person has started and waited for. */
export function useOutcome(isRunning: boolean, outcome: string | null | undefined): void {
  const wasRunning = useRef(false)
  useEffect(() => {
    if (wasRunning.current && !isRunning && outcome) announce(outcome)
    wasRunning.current = isRunning
  }, [isRunning, outcome])
}
