import { compareTexts } from '../../values/compareTexts'
import { liveRecordsOf } from '../records/liveRecords'
import type { CarryEntry, RecipeRecord } from '../records/recordContents'

/** What happened to the person's changes when they were carried over to the version shown. */
type CarrySummary = {
  status: 'done' | 'failed'
  /** Null if there is something the person hasn't seen yet. */
  seenAt: string | null
  entries: CarryEntry[]
  previousVersionId: string
}

/** Returns null if no changes were carried over from another version. */
export function carrySummaryOf(
  records: readonly RecipeRecord[],
  shownVersionId: string | null,
): CarrySummary | null {
  const carryOvers = liveRecordsOf(records, 'carry_over')
    .filter(({ content: { fromVersionId, toVersionId } }) => {
      return toVersionId === shownVersionId && fromVersionId !== shownVersionId
    })
    .toSorted((a, b) => compareTexts(a.createdAt, b.createdAt) || compareTexts(a.id, b.id))
  const [first] = carryOvers
  if (!first) return null

  const idsFromJobs = new Set(
    liveRecordsOf(records, 'source_job').map(({ content }) => content.carryOverId),
  )
  const fromPrevious = carryOvers.find(({ id }) => idsFromJobs.has(id)) ?? first
  const seenTimes = carryOvers.map(({ content }) => content.seenAt)
  return {
    status: carryOvers.some(({ content }) => content.status === 'failed') ? 'failed' : 'done',
    seenAt: seenTimes.includes(null) ? null : (seenTimes.toSorted().at(-1) ?? null),
    entries: oneForEachChange(carryOvers.flatMap(({ content }) => content.entries)),
    previousVersionId: fromPrevious.content.fromVersionId,
  }
}

/** Keeps one entry for each change, if possible one that needs no decision from the person. */
function oneForEachChange(entries: readonly CarryEntry[]): CarryEntry[] {
  const summed = new Map<string, CarryEntry>()
  for (const entry of entries) {
    const before = summed.get(entry.changeId)
    if (!before || (isOpen(before) && !isOpen(entry))) summed.set(entry.changeId, entry)
  }
  return [...summed.values()]
}

/** Whether the person still has to decide about the change. */
export function isOpen({ outcome, answer }: CarryEntry): boolean {
  return outcome === 'not_carried' && answer === null
}

export function unansweredCarryCount(
  records: readonly RecipeRecord[],
  shownVersionId: string | null,
): number {
  return carrySummaryOf(records, shownVersionId)?.entries.filter(isOpen).length ?? 0
}
