import type { ThingId } from '@fendles/core/ids/recordId'
import type { LookUpAgainAnswer, LookUpAgainRequest } from '@fendles/core/wire/lookUpAgain'
import { useEffect, useState } from 'react'
import { api } from '../../base/api/api'
import { appLog } from '../../base/frame/appLog'
import { type CheckPhase, phaseAfter } from './freshness'
import { type LookUpFailure, lookUpFailureOf } from './lookUpFailure'

export type LookUpOutcome =
  { ok: true; answer: LookUpAgainAnswer } | { ok: false; reason: LookUpFailure }

/** How long the page says "Checked just now". */
const JUST_NOW_MS = 60_000

/** Asks the server to look this thing up again. The result arrives through sync. */
export function useLookUpAgain(thingId: ThingId) {
  const [phase, setPhase] = useState<CheckPhase>('idle')

  // The page may stay open for days, so "just now" has to end.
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
