import { syncedAgoPhrase } from '@fendles/app/base/library/lastSynced'
import { isAtWork } from '@fendles/app/parts/librarian/runs/isAtWork'
import { readRunDigest } from '@fendles/core/librarian/runDigest'
import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { refusedStart, type WorkFacts, type WorkRow } from './workRow'

type PassFacts = WorkFacts & {
  nightsOn: boolean
}

/** After this time, the row suggests coming back later. */
export const LONG_PASS_MS = 180_000
/** How long the row shows the result of a finished run. */
export const JUST_NOW_MS = 2 * 60_000

/** The row that starts a pass, in which the Librarian goes through the whole library. */
export function passWork({ runs, nightsOn, ...facts }: PassFacts): WorkRow {
  const { isStarting, failure, isAiOff, now } = facts
  const open = runs.find((run) => run.kind === RUN_KINDS.pass && isAtWork(run))
  if (open || isStarting) {
    const isLong = open !== undefined && now - Date.parse(open.startedAt) > LONG_PASS_MS
    return {
      detail: isLong
        ? 'still working — check back in a bit'
        : 'going through your library — this can take a few minutes',
      action: { kind: 'working', fraction: null },
    }
  }
  const refusal = isAiOff ? ({ kind: 'ai_off' } as const) : failure
  if (refusal) return refusedStart(refusal, facts, tooOften)
  const action = { kind: 'start', disabled: facts.isOffline } as const
  const last = lastPass(runs)
  if (last) {
    const age = now - Date.parse(last.finishedAt ?? '')
    const detail = age < JUST_NOW_MS ? outcomeWording(last) : `last ran ${syncedAgoPhrase(age)}`
    return { detail, action }
  }
  return { detail: nightsOn ? IDLE_WITH_NIGHTS : IDLE_WITHOUT_NIGHTS, action }
}

const IDLE_WITH_NIGHTS = 'goes through your library now instead of waiting for tonight'
const IDLE_WITHOUT_NIGHTS = 'goes through your library now — nothing starts on its own'

function tooOften(when: string | null): string {
  return `run a few times already — ${when ? `ready again ${when}` : 'try again'}`
}

function outcomeWording({ summary }: AgentRun): string {
  const digest = readRunDigest(summary)
  if (!digest) return 'couldn’t finish — tap run to try again'
  if (digest.truncated) return 'finished, but ran out of room before it could look at everything'
  return digest.foundNothing ? 'finished just now — nothing new needed doing' : 'finished just now'
}

export function lastPass(runs: readonly AgentRun[]): AgentRun | null {
  const ended = runs.filter((run) => run.kind === RUN_KINDS.pass && !isAtWork(run))
  const endOf = ({ finishedAt }: AgentRun) => Date.parse(finishedAt ?? '')
  return ended.reduce<AgentRun | null>(
    (last, run) => (last && endOf(last) >= endOf(run) ? last : run),
    null,
  )
}

export function passWording({ summary }: AgentRun): string {
  const digest = readRunDigest(summary)
  if (!digest) return 'It couldn’t finish.'
  const saysItStopped = /ran out of|partway through|stopped early|before it stopped/i.test(
    digest.digest,
  )
  if (!digest.truncated || saysItStopped) return digest.digest
  return `${digest.digest} It ran out of room before it could look at everything.`
}
