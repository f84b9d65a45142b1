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
 * - "kept": the new reading contains less than the recipe, so it wasn't saved.
 * - "kept_version": the new reading was saved, but the version that the person had selected is still shown.
 * - "to_choose": the source contains recipes, but it isn't clear which of them is this recipe. The person must choose.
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
