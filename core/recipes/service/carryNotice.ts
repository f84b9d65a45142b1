import { liveRecordsOf } from '../records/liveRecords'
import type { RecipeRecord } from '../records/recordContents'
import { carrySummaryOf, unansweredCarryCount } from './carrySummary'
import { CARRY_WORDING } from './carryWording'
import { foundLess } from './rereadJob'

/** Tells the person whether their changes to a recipe were kept when its source was read again. */
export type CarryNotice =
  | { kind: 'carried_all' | 'carry_failed'; text: string }
  | { kind: 'carried_some'; text: string; notCarried: number }

type ShownRecipe = {
  records: readonly RecipeRecord[]
  shownVersionId: string
  /** A version that is only shown if the person chooses it. */
  otherVersionId: string | null
}

export function carryNoticeFor(recipe: ShownRecipe): CarryNotice | null {
  const { records, shownVersionId, otherVersionId } = recipe
  if (otherVersionId !== null) {
    const { carryFailed: text } = CARRY_WORDING
    return couldNotCarry(records, otherVersionId) ? { kind: 'carry_failed', text } : null
  }
  const summary = carrySummaryOf(records, shownVersionId)
  if (summary?.status !== 'done' || summary.seenAt !== null || summary.entries.length === 0) {
    return null
  }
  const notCarried = unansweredCarryCount(records, shownVersionId)
  if (notCarried === 0) return { kind: 'carried_all', text: CARRY_WORDING.carriedAll }
  return { kind: 'carried_some', text: CARRY_WORDING.carriedSome(notCarried), notCarried }
}

function couldNotCarry(records: readonly RecipeRecord[], readingId: string): boolean {
  const job = liveRecordsOf(records, 'source_job').find(
    ({ content }) => content.savedVersionId === readingId,
  )?.content
  if (job) {
    const hasEnded = job.status === 'ready' || job.status === 'incomplete'
    return job.carryFailed === true && hasEnded && !foundLess(job)
  }
  return liveRecordsOf(records, 'carry_over').some(
    ({ content }) => content.toVersionId === readingId && content.status === 'failed',
  )
}
