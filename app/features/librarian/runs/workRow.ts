import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { aiOff } from '@fendles/core/wording/aiOff'
import type { StartFailure } from './startFailure'

export type WorkRow = {
  detail: string
  action:
    | { kind: 'start'; disabled: boolean }
    | { kind: 'working'; fraction: number | null }
    | { kind: 'open'; label: string; changeSetId: string }
}

export type WorkFacts = {
  /** Latest first. */
  runs: readonly AgentRun[]
  isStarting: boolean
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

/** After these refusals, the button is disabled, because trying again immediately would fail too. */
const LASTING_REFUSALS = new Set(['ai_off', 'no_model', 'balance_low', 'no_notes', 'too_early'])

/**
 * `tooOften` writes the text for a rate limit. It receives the remaining time, such as "in 2 minutes", or null if the
 * person can try again now.
 */
export function refusedStart(
  failure: StartFailure,
  { isOffline, now }: Pick<WorkFacts, 'isOffline' | 'now'>,
  tooOften: (when: string | null) => string,
): WorkRow {
  if (failure.kind !== 'rate_limited') {
    const disabled = isOffline || LASTING_REFUSALS.has(failure.kind)
    return { detail: REFUSALS[failure.kind], action: { kind: 'start', disabled } }
  }
  const secondsLeft = ((failure.retryAt ?? now) - now) / 1000
  const isWaiting = secondsLeft > 0
  return {
    detail: tooOften(isWaiting ? waitWording(secondsLeft) : null),
    action: { kind: 'start', disabled: isOffline || isWaiting },
  }
}

function waitWording(seconds: number): string {
  const minutes = Math.ceil(seconds / 60)
  if (minutes <= 1) return 'in a minute'
  if (minutes < 60) return `in ${minutes} minutes`
  const hours = Math.round(minutes / 60)
  return hours <= 1 ? 'in about an hour' : `in about ${hours} hours`
}
