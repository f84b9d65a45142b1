import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { useClient } from '../../base/library/useClient'
import { readSteadyClock } from '../../base/platform/steadyClock'
import { codeQuery, latestImportQuery } from './importReads'
import { pairingOf } from './pairing'

const POLL_MS = 3000
const TICK_MS = 500

/** Gets a code, and follows what is sent with it. */
export function usePairing() {
  const client = useClient()
  const now = useSteadyNow()
  const [attempt, setAttempt] = useState(0)
  const { data: code, error } = useQuery(codeQuery(client, attempt))
  const { data: latest, isError: isUnanswered } = useQuery({
    ...latestImportQuery(client),
    enabled: code !== undefined,
    // The next question comes soon enough.
    retry: false,
    // Also when the code has run out: notes that were sent in time may still be on their way.
    refetchInterval: POLL_MS,
  })
  return {
    code: code?.code,
    pairing: code && pairingOf({ code, latest, isUnanswered, now }),
    error,
    startAgain: () => setAttempt(attempt + 1),
  }
}

/** In milliseconds, by a clock that also counts while the device sleeps. */
function useSteadyNow(): number {
  const [now, setNow] = useState(steadyNow)
  useEffect(() => {
    const ticking = setInterval(() => setNow(steadyNow()), TICK_MS)
    return () => clearInterval(ticking)
  }, [])
  return now
}

const steadyNow = () => readSteadyClock().milliseconds
