import type { ThingId } from '@fendles/core/ids/recordId'
import type { LookUpAgainAnswer, LookUpAgainRequest } from '@fendles/core/wire/lookUpAgain'
import { useEffect, useState } from 'react'
import { api } from '../../base/api/api'
import { appLog } from '../../base/frame/appLog'
import { type CheckPhase, phaseAfter } from './freshness'
import { type LookUpFailure, lookUpFailureOf } from './lookUpFailure'

/** An answer, or why there was none. */
export type LookUpOutcome =
  { ok: true; answer: LookUpAgainAnswer } | { ok: false; reason: LookUpFailure }

/** So long after a look-up, what it found is from "just now". */
const JUST_NOW_MS = 60_000

/** Has the server look something up again. It writes what it found, which comes back by sync. */
export function useLookUpAgain(thingId: ThingId) {
  const [phase, setPhase] = useState<CheckPhase>('idle')

  // People leave pages open for days.
  useEffect(() => {
    if (phase !== 'done') return
    const over = setTimeout(setPhase, JUST_NOW_MS, 'idle')
    return () => clearTimeout(over)
  }, [phase])

  async function lookUp(request: LookUpAgainRequest): Promise<LookUpOutcome> {
    const last = phase
    setPhase('checking')
    const outcome = await askServer(thingId, request)
    setPhase(outcome.ok ? phaseAfter(outcome.answer, last) : 'failed')
    return outcome
  }
  return { phase, lookUp }
}

async function askServer(thingId: ThingId, request: LookUpAgainRequest): Promise<LookUpOutcome> {
  try {
    const answer = await api.lookUpAgain(thingId, request)
    appLog.event('thing.looked_up', { part: request.part, status: answer.status })
    return { ok: true, answer }
  } catch (error) {
    return { ok: false, reason: lookUpFailureOf(error) }
  }
}
