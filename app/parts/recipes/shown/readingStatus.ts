import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type CarryNotice, carryNoticeFor } from '@fendles/core/recipes/service/carryNotice'
import { latestRereadJobState } from '@fendles/core/recipes/service/rereadJob'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import type { ReadingAnswer } from '@fendles/core/wire/recipes'
import { RECIPE_WORDING } from '../recipeWording'

/** The state of a recipe reading that was started on this page, or why it couldn't start. */
export type ReadingCall =
  'idle' | 'running' | 'done' | 'consent' | 'failed' | 'offline' | 'not_answering' | 'unsent_left'

export type ReadingStatus = 'idle' | 'reading' | 'done' | 'consent' | 'failed' | 'offline'

const STATUS_OF_CALL: Partial<Record<ReadingCall, ReadingStatus>> = {
  running: 'reading',
  consent: 'consent',
  offline: 'offline',
  failed: 'failed',
  // The reading couldn't start. A message says why.
  not_answering: 'idle',
  unsent_left: 'idle',
}

type RecipeAndSource = {
  recipe: LoadedRecipe | null
  source: Pick<NoteSource, 'readStatus'> | null
}

/** The state of the recipe's reading, whether it was started on this page or elsewhere. */
export function readingStatusFor({
  call,
  recipe,
  source,
}: RecipeAndSource & { call: ReadingCall }): ReadingStatus {
  const callStatus = STATUS_OF_CALL[call]
  if (callStatus) return callStatus
  const job = recipe && latestRereadJobState(recipe.state.records)
  if (job === 'queued' || job === 'running') return 'reading'
  if (job === 'failed' || job === 'interrupted' || job === 'canceled') return 'failed'
  if (source?.readStatus === 'reading' || source?.readStatus === 'failed') return source.readStatus
  return call === 'done' ? 'done' : 'idle'
}

/** The notice says whether the person's changes were kept when the recipe was read again. */
export type RereadLine =
  { kind: 'reading' | 'failed'; line: string } | { kind: 'notice'; notice: CarryNotice }

export function rereadLineFor({
  reading,
  recipe,
  source,
}: RecipeAndSource & { reading: ReadingStatus; recipe: LoadedRecipe }): RereadLine | null {
  const { rereading, rereadFailed } = RECIPE_WORDING
  if (reading === 'reading') return { kind: 'reading', line: rereading }
  const { records } = recipe.state
  const job = latestRereadJobState(records)
  // Not if the person cancelled the reading, or if only the page or file of the note couldn't be read.
  const hasFailed = reading === 'failed' && job !== 'canceled' && source?.readStatus !== 'failed'
  if (job === 'failed' || job === 'interrupted' || hasFailed) {
    return { kind: 'failed', line: rereadFailed }
  }
  if (recipe.status !== 'ready') return null
  const { id: shownVersionId, otherVersionId, newerVersionId } = recipe
  // The person went back to this version, so how it was once updated is no longer news.
  if (newerVersionId !== null && otherVersionId === null) return null
  const notice = carryNoticeFor({ records, shownVersionId, otherVersionId })
  return notice && { kind: 'notice', notice }
}

/** Translates the server's answer to a request for a recipe's first reading. */
export function outcomeOfSourceRead(answer: ReadingAnswer): {
  call: Extract<ReadingCall, 'running' | 'done' | 'consent' | 'failed'>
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
