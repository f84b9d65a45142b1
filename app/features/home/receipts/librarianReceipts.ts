import { DAY_MS } from '@fendles/core/dates/zones'
import { readRunDigest, totalApplied } from '@fendles/core/librarian/runDigest'
import { type AgentRun, RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { newShape } from '@fendles/core/wording/newShape'
import { shapeStanding } from '../../../parts/librarian/runs/shapeStanding'

/** What the Librarian did by itself when it last went through the library. */
export type PassReceipt = {
  id: string
  title: string
  /** What it has to ask for after all. */
  undoNote?: string
  maxLines: number
  changeSetId: string
  startedAt: string
  endedAt: string
}

type Known = {
  runs: readonly AgentRun[]
  /** The change sets that the server tells of. One that was put back is none of them. */
  changeSetIds: readonly string[]
  now: Date
}

/** A later pass that did nothing takes nothing away: what the night did can still be put back. */
export function passReceipt({ runs, changeSetIds, now }: Known): PassReceipt | null {
  const pass = lastEnded(runs.filter(hasDoneSomething), now)
  const digest = pass && readRunDigest(pass.summary)
  if (!digest) return null
  const { digest: title, appliedChangeSetId: changeSetId, autoFailed } = digest
  if (!changeSetId || !changeSetIds.includes(changeSetId)) return null
  return {
    ...{ id: `librarian-night:${changeSetId}`, title, changeSetId },
    maxLines: 5,
    undoNote: autoFailed > 0 ? waitingNote(autoFailed) : undefined,
    ...{ startedAt: pass.startedAt, endedAt: pass.endedAt },
  }
}

function hasDoneSomething({ kind, summary }: AgentRun): boolean {
  const digest = kind === RUN_KINDS.pass ? readRunDigest(summary) : null
  return digest !== null && totalApplied(digest) > 0
}

function waitingNote(count: number): string {
  return count === 1
    ? '1 change couldn’t be applied and is waiting in Review.'
    : `${count} changes couldn’t be applied and are waiting in Review.`
}

/** Whether that receipt tells of a filing already. */
export function isToldByPass(receipt: PassReceipt | null, { filedAt }: { filedAt: string }) {
  return receipt !== null && filedAt >= receipt.startedAt && filedAt <= receipt.endedAt
}

type ShapeReceipt = { changeSetId: string; title: string; endedAt: string }

/** Says that the notes have new fendles, until that is put back. */
export function shapeReceipt({ runs, now }: Omit<Known, 'changeSetIds'>): ShapeReceipt | null {
  const isNewShape = ({ kind, summary }: AgentRun) =>
    kind === RUN_KINDS.apply && summary?.changeSetSource === 'rebuild'
  const applied = lastEnded(runs.filter(isNewShape), now)
  const changeSetId = applied?.summary?.changeSetId
  if (!changeSetId || shapeStanding(changeSetId, runs) !== 'in_place') return null
  return { changeSetId, title: newShape.receiptTitle, endedAt: applied.endedAt }
}

/** The run that ended last, if that was within a day. */
function lastEnded(runs: readonly AgentRun[], now: Date): (AgentRun & { endedAt: string }) | null {
  const since = now.getTime() - DAY_MS
  let last: (AgentRun & { endedAt: string }) | null = null
  for (const run of runs) {
    const { finishedAt: endedAt } = run
    if (!endedAt || !(Date.parse(endedAt) > since)) continue
    if (!last || Date.parse(endedAt) > Date.parse(last.endedAt)) last = { ...run, endedAt }
  }
  return last
}
