import type { ReadingJob, RereadAnswer } from '../../wire/recipes'
import { liveRecordsOf } from '../records/liveRecords'
import type { RecipeRecord, SourceJobStatus } from '../records/recordContents'

export function latestRereadJobState(records: readonly RecipeRecord[]): SourceJobStatus | null {
  return liveRecordsOf(records, 'source_job')[0]?.content.status ?? null
}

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
 * "kept": the new reading contains less than the recipe, so it wasn't saved. "kept_version": it was saved, but the
 * version that the person had selected is still shown. "to_choose": it isn't known which of the recipes found is this
 * one, so the person chooses.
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
