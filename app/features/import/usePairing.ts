import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { useClient } from '../../base/library/useClient'
import { readSteadyClock } from '../../base/platform/steadyClock'
import { codeQuery, latestImportQuery } from './importReads'
import { pairingOf } from './pairing'

const POLL_MS = 3000
const TICK_MS = 500

export function usePairing() {
  const client = useClient()
  const now = useSteadyNow()
  const [attempt, setAttempt] = useState(0)
  const { data: code, error } = useQuery(codeQuery(client, attempt))
  const { data: latest, isError: isUnanswered } = useQuery({
    ...latestImportQuery(client),
    enabled: code !== undefined,
    // No retry, because the next poll follows soon.
    retry: false,
    // Keep polling after the code has expired, because notes sent in time may still be arriving.
    refetchInterval: POLL_MS,
  })
  return {
    code: code?.code,
    pairing: code && pairingOf({ code, latest, isUnanswered, now }),
    error,
    startAgain: () => setAttempt(attempt + 1),
  }
}

/** In milliseconds. This clock also runs while the device sleeps. */
function useSteadyNow(): number {
  const [now, setNow] = useState(steadyNow)
  useEffect(() => {
    const ticking = setInterval(() => setNow(steadyNow()), TICK_MS)
    return () => clearInterval(ticking)
  }, [])
  return now
}

const steadyNow = () => readSteadyClock().milliseconds
