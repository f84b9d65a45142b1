import type { ReadingJob, RereadAnswer } from '../../wire/recipes'
import { liveRecordsOf } from '../records/liveRecords'
import type { RecipeRecord, SourceJobStatus } from '../records/recordContents'

/** How the newest reading of a recipe stands, also when another device began it. */
export function latestRereadJobState(records: readonly RecipeRecord[]): SourceJobStatus | null {
  return liveRecordsOf(records, 'source_job')[0]?.content.status ?? null
}

/** What the server's answer means for the one who asked for another reading. */
export function outcomeOfReread(
  answer: RereadAnswer,
): { call: 'running'; jobId: string } | { call: 'done' | 'consent' | 'failed' } {
  switch (answer.status) {
    case 'queued':
    case 'running':
    case 'already_running':
      return { call: 'running', jobId: answer.jobId }
    case 'current':
      return { call: 'done' }
    case 'consent_required':
      return { call: 'consent' }
    default:
      return { call: 'failed' }
  }
}

/**
 * "kept": the new reading found less than the recipe has, so it wasn't saved. "kept_version": it was
 * saved beside the version that the person had chosen. "to_choose": it found several recipes, and the
 * person says which of them this one is.
 */
export function outcomeOfRereadJob(
  job: Pick<ReadingJob, 'status' | 'issues' | 'selection' | 'carryFailed'>,
): 'running' | 'done' | 'kept' | 'kept_version' | 'to_choose' | 'failed' {
  if (job.status === 'queued' || job.status === 'running') return 'running'
  if (job.status !== 'ready' && job.status !== 'incomplete') return 'failed'
  if (foundLess(job)) return 'kept'
  if (job.status === 'incomplete') return 'to_choose'
  return job.selection === 'kept' && !job.carryFailed ? 'kept_version' : 'done'
}

export function foundLess({ status, issues }: Pick<ReadingJob, 'status' | 'issues'>): boolean {
  return status === 'incomplete' && issues.some(({ field }) => field === 'reading')
}
