import { findShapeStatus } from '@fendles/app/parts/librarian/runs/findShapeStatus'
import type { RecentFiling } from '@fendles/client/reads/fendles/recentFilings'
import { DAY_MS } from '@fendles/core/dates/zones'
import { readRunDigest, totalApplied } from '@fendles/core/librarian/runDigest'
import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { newShape } from '@fendles/core/wording/newShape'

/** What the Librarian last changed on its own while going through the library. */
export type PassReceipt = {
  id: string
  title: string
  /** Says how many changes couldn't be applied and are now waiting for the person. */
  secondLine?: string
  maxLines: number
  changeSetId: string
  endedAt: string
}

type Input = {
  runs: readonly AgentRun[]
  /**
   * The open change sets. For a day, also includes the last one that the Librarian applied by
   * itself, unless the person undoes it.
   */
  changeSetIds: readonly string[]
  now: Date
}

/**
 * The receipt of the last run that changed something. Later runs without changes don't replace it,
 * because its changes can still be undone.
 */
export function passReceipt({ runs, changeSetIds, now }: Input): PassReceipt | null {
  const pass = lastPassWithChanges(runs, now)
  const digest = pass && readRunDigest(pass.summary)
  if (!digest) return null
  const { digest: title, appliedChangeSetId: changeSetId, autoFailed } = digest
  if (!changeSetId || !changeSetIds.includes(changeSetId)) return null
  return {
    id: `librarian-night:${changeSetId}`,
    title,
    changeSetId,
    maxLines: 5,
    secondLine: autoFailed > 0 ? waitingWording(autoFailed) : undefined,
    endedAt: pass.endedAt,
  }
}

export function lastPassWithChanges(runs: readonly AgentRun[], now: Date): EndedRun | null {
  return lastEnded(runs.filter(hasDoneSomething), now)
}

function hasDoneSomething({ kind, summary }: AgentRun): boolean {
  const digest = kind === RUN_KINDS.pass ? readRunDigest(summary) : null
  return digest !== null && totalApplied(digest) > 0
}

function waitingWording(count: number): string {
  return count === 1
    ? '1 change couldn’t be applied and is waiting in Catch up.'
    : `${count} changes couldn’t be applied and are waiting in Catch up.`
}

/**
 * Whether the Librarian made this filing during the run `pass`, so that it needs no receipt of its
 * own. Also true after the run was undone, because its filings stay on this device until the next
 * sync.
 */
export function isCoveredByPass(
  pass: EndedRun | null,
  { filedAt, madeAt }: Pick<RecentFiling, 'filedAt' | 'madeAt'>,
): boolean {
  if (pass === null || filedAt < pass.startedAt || filedAt > pass.endedAt) return false
  // A note that was saved during the run was filed because it was new, not by the run.
  return madeAt < pass.startedAt
}

type ShapeReceipt = { changeSetId: string; title: string; endedAt: string }

export function shapeReceipt({ runs, now }: Omit<Input, 'changeSetIds'>): ShapeReceipt | null {
  const isNewShape = ({ kind, summary }: AgentRun) =>
    kind === RUN_KINDS.apply && summary?.changeSetSource === 'rebuild'
  const applied = lastEnded(runs.filter(isNewShape), now)
  const changeSetId = applied?.summary?.changeSetId
  if (!changeSetId || findShapeStatus(changeSetId, runs) !== 'in_place') return null
  return { changeSetId, title: newShape.receiptTitle, endedAt: applied.endedAt }
}

type EndedRun = AgentRun & { endedAt: string }

function lastEnded(runs: readonly AgentRun[], now: Date): EndedRun | null {
  const since = now.getTime() - DAY_MS
  let last: EndedRun | null = null
  for (const run of runs) {
    const { finishedAt: endedAt } = run
    // Not `<= since`, which would be false for an invalid date.
    if (!endedAt || !(Date.parse(endedAt) > since)) continue
    if (!last || Date.parse(endedAt) > Date.parse(last.endedAt)) last = { ...run, endedAt }
  }
  return last
}
