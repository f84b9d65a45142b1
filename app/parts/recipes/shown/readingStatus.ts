import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type CarryNotice, carryNoticeFor } from '@fendles/core/recipes/service/carryNotice'
import { latestRereadJobState } from '@fendles/core/recipes/service/rereadJob'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import type { ReadingAnswer } from '@fendles/core/wire/recipes'
import { RECIPE_WORDING } from '../recipeWording'

/** How the reading stands that was begun on this page, or what kept it from beginning. */
export type ReadingCall =
  'idle' | 'running' | 'done' | 'consent' | 'failed' | 'offline' | 'not_answering' | 'unsent_left'

export type ReadingStatus = 'idle' | 'reading' | 'done' | 'consent' | 'failed' | 'offline'

const STATUS_OF_CALL: Partial<Record<ReadingCall, ReadingStatus>> = {
  running: 'reading',
  consent: 'consent',
  offline: 'offline',
  failed: 'failed',
  // It never began; the page says what keeps it.
  not_answering: 'idle',
  unsent_left: 'idle',
}

type Read = {
  recipe: LoadedRecipe | null
  source: Pick<NoteSource, 'readStatus'> | null
}

/** Whether a recipe's source is being read, by this device, another one or the server itself. */
export function readingStatusFor({
  call,
  recipe,
  source,
}: Read & { call: ReadingCall }): ReadingStatus {
  const own = STATUS_OF_CALL[call]
  if (own) return own
  const job = recipe && latestRereadJobState(recipe.state.records)
  if (job === 'queued' || job === 'running') return 'reading'
  if (job === 'failed' || job === 'interrupted' || job === 'canceled') return 'failed'
  if (source?.readStatus === 'reading' || source?.readStatus === 'failed') return source.readStatus
  return call === 'done' ? 'done' : 'idle'
}

/** What a page says of a newer reading of the recipe that it shows. */
export type RereadLine =
  { kind: 'reading' | 'failed'; line: string } | { kind: 'notice'; notice: CarryNotice }

export function rereadLineFor({
  reading,
  recipe,
  source,
}: Read & { reading: ReadingStatus; recipe: LoadedRecipe }): RereadLine | null {
  const { rereading, rereadFailed } = RECIPE_WORDING
  if (reading === 'reading') return { kind: 'reading', line: rereading }
  const { records } = recipe.state
  const job = latestRereadJobState(records)
  const hasFailed = reading === 'failed' && job !== 'canceled' && source?.readStatus !== 'failed'
  if (job === 'failed' || job === 'interrupted' || hasFailed) {
    return { kind: 'failed', line: rereadFailed }
  }
  if (recipe.status !== 'ready') return null
  const notice = carryNoticeFor({
    records,
    shownVersionId: recipe.id,
    otherReadingId: recipe.otherReadingId,
  })
  return notice && { kind: 'notice', notice }
}

/** What the answer to a first reading means for the page that waits for it. */
export function outcomeOfSourceRead(answer: ReadingAnswer): {
  call: Extract<ReadingCall, 'running' | 'done' | 'consent' | 'failed'>
  /** To ask again how it stands. */
  jobId: string | null
} {
  const jobId = 'jobId' in answer ? answer.jobId : null
  switch (answer.status) {
    case 'queued':
    case 'running':
    case 'already_running':
      return { call: 'running', jobId }
    case 'ready':
    case 'incomplete':
      return { call: 'done', jobId: null }
    case 'consent_required':
      return { call: 'consent', jobId: null }
    default:
      return { call: 'failed', jobId: null }
  }
}
