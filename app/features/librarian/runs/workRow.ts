import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { aiOff } from '@fendles/core/wording/aiOff'
import type { StartFailure } from './startFailure'

/** What a row that sets the Librarian to work says, and what one can do there. */
export type WorkRow = {
  detail: string
  action:
    | { kind: 'start'; disabled: boolean }
    | { kind: 'working'; fraction: number | null }
    | { kind: 'open'; label: string; changeSetId: string }
}

/** What such a row is made from. */
export type WorkFacts = {
  /** The newest first. */
  runs: readonly AgentRun[]
  /** The start is on its way. */
  isStarting: boolean
  /** Why the last start from this screen was refused. */
  failure: StartFailure | null
  isOffline: boolean
  isAiOff: boolean
  now: number
}

const REFUSALS: Record<Exclude<StartFailure['kind'], 'rate_limited'>, string> = {
  already_running: 'already running',
  ai_off: aiOff.line,
  not_started: 'couldn’t start — try again in a moment',
  no_model: 'no AI model is configured on this server',
  balance_unknown: 'couldn’t start — try again in a moment',
  balance_low: 'can’t run right now — try again later',
  no_notes: 'there are no notes to shape yet',
  too_early: 'there are too few notes to shape yet',
}

/** Trying again at once would end the same way. */
const LASTING = new Set(['ai_off', 'no_model', 'balance_low', 'no_notes', 'too_early'])

/** `tooOften` says when one may try again; null: now. */
export function refusedStart(
  failure: StartFailure,
  { isOffline, now }: Pick<WorkFacts, 'isOffline' | 'now'>,
  tooOften: (when: string | null) => string,
): WorkRow {
  if (failure.kind !== 'rate_limited') {
    const disabled = isOffline || LASTING.has(failure.kind)
    return { detail: REFUSALS[failure.kind], action: { kind: 'start', disabled } }
  }
  const secondsLeft = ((failure.retryAt ?? now) - now) / 1000
  const isWaiting = secondsLeft > 0
  return {
    detail: tooOften(isWaiting ? inWords(secondsLeft) : null),
    action: { kind: 'start', disabled: isOffline || isWaiting },
  }
}

/** "in 2 minutes", "in about an hour" */
function inWords(seconds: number): string {
  const minutes = Math.ceil(seconds / 60)
  if (minutes <= 1) return 'in a minute'
  if (minutes < 60) return `in ${minutes} minutes`
  const hours = Math.round(minutes / 60)
  return hours <= 1 ? 'in about an hour' : `in about ${hours} hours`
}
