import { findShapeStatus } from '@fendles/app/parts/librarian/runs/findShapeStatus'
import { isAtWork } from '@fendles/app/parts/librarian/runs/isAtWork'
import { DAY_MS } from '@fendles/core/dates/zones'
import { readRunDigest } from '@fendles/core/librarian/runDigest'
import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { newShape } from '@fendles/core/wording/newShape'
import { rebuildRow as wording } from '@fendles/core/wording/rebuildRow'
import { z } from 'zod'
import { refusedStart, type WorkFacts, type WorkRow } from './workRow'

type RebuildFacts = WorkFacts & {
  openShapeIds: readonly string[]
}

export function rebuildWork({ runs, openShapeIds, ...facts }: RebuildFacts): WorkRow {
  const { isStarting, failure, isAiOff, now } = facts
  const run = runs.find(({ kind }) => kind === RUN_KINDS.rebuild)
  if (isStarting || (run && isAtWork(run))) return working(isStarting ? null : run?.summary)
  const planned = run && readRunDigest(run.summary)?.changeSetId
  const isInPlace = planned && findShapeStatus(planned, runs) === 'in_place'
  if (planned && !isInPlace && openShapeIds.includes(planned)) {
    const action = { kind: 'open', label: 'Review', changeSetId: planned } as const
    return { detail: 'a new shape is ready to review', action }
  }
  const refusal = isAiOff ? ({ kind: 'ai_off' } as const) : failure
  if (refusal) return refusedStart(refusal, facts, tooOften)

  const isRecent = run && now - Date.parse(run.finishedAt ?? '') < DAY_MS
  if (isRecent && isInPlace) {
    const action = { kind: 'open', label: newShape.whatChanged, changeSetId: planned } as const
    return { detail: 'the new shape is in place', action }
  }
  const action = { kind: 'start', disabled: facts.isOffline } as const
  return { detail: (isRecent && outcomeWording(run, runs)) || IDLE_DETAIL, action }
}

const IDLE_DETAIL = 'plans new fendles for all your notes — nothing moves until you say so'

function tooOften(when: string | null): string {
  return when ? wording.rateLimitedUntil(when) : wording.rateLimited
}

/** Null if there is nothing more to say, for example after the person has dismissed the plan. */
function outcomeWording(run: AgentRun, runs: readonly AgentRun[]): string | null {
  const digest = readRunDigest(run.summary)
  if (!digest) return 'couldn’t finish — tap rebuild to try again'
  if (digest.changeSetId) {
    const isBack = findShapeStatus(digest.changeSetId, runs) === 'put_back'
    return isBack ? 'the new shape was put back' : null
  }
  if (digest.truncated) return 'ran out of room before it had a plan'
  const { length: skipped } = digest.skipped
  if (skipped > 0) return wording.quietSkipped(skipped)
  return 'finished — your fendles fit your notes as they are'
}

const count = z.int().min(0).nullable().catch(null)

const progressSchema = z.object({
  phase: z.string().catch(''),
  fendlesDone: count,
  stepsDone: count,
  stepsTotal: count,
  /** The number of notes that have been compared. */
  edgesDone: count,
  edgesTotal: count,
})

function working(summary: AgentRun['summary']): WorkRow {
  const progress = progressSchema.parse(summary ?? {})
  const { phase, fendlesDone, stepsDone, stepsTotal, edgesDone, edgesTotal } = progress
  const isComparing = edgesDone !== null && edgesTotal !== null && edgesDone < edgesTotal
  const compared = isComparing ? edgesDone / edgesTotal : null
  const steps = stepsTotal
    ? (Math.min(stepsDone ?? 0, stepsTotal) + (compared ?? 0)) / stepsTotal
    : null
  const fraction = steps ?? compared
  return {
    detail: detail(),
    action: { kind: 'working', fraction: fraction && Math.min(1, fraction) },
  }

  function detail(): string {
    if (fendlesDone) return wording.fendleChanges(fendlesDone)
    if (isComparing) return wording.comparing(edgesDone, edgesTotal)
    return PHASES.find(([word]) => word.test(phase))?.[1] ?? wording.working
  }
}

/** What the row says in each phase that the server reports. The first matching pattern is used. */
const PHASES: readonly (readonly [word: RegExp, wording: string])[] = [
  [/read/i, wording.phaseReading],
  [/scan|look/i, wording.phaseLooking],
  [/plan/i, wording.phasePlanning],
  [/writ|propos/i, wording.phaseWriting],
  [/done|finish/i, wording.phaseFinishing],
]
