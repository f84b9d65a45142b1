import type { FillFendleResponse } from '@fendles/core/wire/fillFendle'
import { failure } from '@fendles/core/wording/failure'
import { progress } from '@fendles/core/wording/progress'
import { receipt } from '@fendles/core/wording/receipt'

const FENDLE_FILL_IDLE_LABEL = 'Find what belongs here'
const FENDLE_FILL_WORKING_LABEL = progress({ verb: 'Looking through', object: 'your notes' })
export const FENDLE_FILL_FAILED = failure({ verb: 'check', object: 'your notes' })

/** The result of searching for notes that belong on a fendle. Null if there is something to review. */
export function fendleFillOutcomeLine(answer: FillFendleResponse): string | null {
  const { proposed, requests, failedRequests, skipped, refused, considered } = answer
  if (proposed) return null
  if (skipped === 'no_key' || (requests > 0 && failedRequests >= requests))
    return FENDLE_FILL_FAILED
  if (refused) return failure({ verb: 'build', object: 'the proposal' })
  if (skipped === 'lookup_failed') return failure({ verb: 'search', object: 'your notes' })
  if (skipped === 'no_fendle_text') return 'This name is too general'
  if (considered === 0) return 'Nothing in your notes fits yet'
  return receipt({ did: 'Looked at', count: { n: considered, noun: 'note' }, detail: 'none fit' })
}

type FillRow = { isWorking: boolean; outcome: string | null }

export function fendleFillRowState({ isWorking, outcome }: FillRow) {
  if (isWorking) return { label: FENDLE_FILL_WORKING_LABEL, disabled: true }
  return { label: outcome ?? FENDLE_FILL_IDLE_LABEL, disabled: false }
}
