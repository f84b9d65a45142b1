import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import type { SourceJob } from '@fendles/core/recipes/records/recordContents'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { ReadingJob } from '@fendles/core/wire/recipes'
import { type Context, recipeRecords, writeRecipeRecord } from './recipeRecords'
import type { NoteRecipe } from './recipesOfNote'

export type JobRecord = { id: string; revision: number; recipeId: ThingId; content: SourceJob }

export function newJob(itemId: NoteId, changes: Partial<SourceJob>): SourceJob {
  return {
    kind: 'source_job',
    status: 'queued',
    issues: [],
    error: null,
    recipes: [],
    itemId,
    candidates: [],
    sources: [],
    automaticReview: false,
    ...changes,
  }
}

export function foundInJob(
  itemId: NoteId,
  recipes: readonly NoteRecipe[],
): Pick<SourceJob, 'recipes' | 'candidates' | 'sources'> {
  return {
    sources: recipes.map(({ source: { origin }, version }) => ({ origin, version })),
    recipes: recipes.map(({ key, name, source }) => ({
      key,
      title: name,
      sourceOrigin: source.origin,
      sourceUrl: source.url,
    })),
    candidates: recipes.map(({ key, source: { origin }, version }) => ({
      recipeKey: key,
      sourceId: itemId,
      sourceOrigin: origin,
      sourceVersion: version,
    })),
  }
}

/** Newest first. */
export function jobsOf({ rows }: Pick<Context, 'rows'>, recipeId: ThingId): JobRecord[] {
  return liveRecordsOf(recipeRecords(rows, recipeId), 'source_job')
}

export function findJob(context: Pick<Context, 'rows'>, recipeId: ThingId, id: string) {
  return jobsOf(context, recipeId).find((job) => job.id === id) ?? null
}

export function isUnderWay({ content: { status } }: JobRecord): boolean {
  return status === 'queued' || status === 'running'
}

export function hasResult({ content: { status } }: JobRecord): boolean {
  return status === 'ready' || status === 'incomplete'
}

/**
 * Deletes old jobs of a recipe that is about to be read from `noteId` again, so that devices don't
 * have to store them. Keeps a job if its version was saved but isn't shown yet, if corrections are being carried over
 * from it, or if it waits for the person because of another note.
 */
export function dropOldJobs({ rows }: Context, recipeId: ThingId, noteId: NoteId): void {
  for (const { id, content } of jobsOf({ rows }, recipeId)) {
    const { savedVersionId, carryOverId, automaticReview, itemId } = content
    const waitsForPerson = automaticReview && itemId !== noteId
    if (!savedVersionId && !carryOverId && !waitsForPerson) rows.remove(recipe_records, id)
  }
}

export function jobAnswer({ id, content }: Pick<JobRecord, 'id' | 'content'>): ReadingJob {
  const { status, issues, error, selection, carryFailed, carryOverId, recipes } = content
  return { jobId: id, status, issues, error, selection, carryFailed, carryOverId, recipes }
}

/**
 * Saves a job for a recipe that was found again after the person had removed it, so that the app can offer to restore
 * it.
 */
export function writeWaitingJob(
  context: Context,
  noteId: NoteId,
  { recipeId, recipe }: { recipeId: ThingId; recipe: NoteRecipe },
): void {
  const content = newJob(noteId, {
    ...foundInJob(noteId, [recipe]),
    status: 'incomplete',
    automaticReview: true,
  })
  const before = jobsOf(context, recipeId).find(
    (job) => job.content.automaticReview && job.content.itemId === noteId,
  )
  const isSame = isSameValue(before?.content.sources, content.sources)
  if (isSame) return
  writeRecipeRecord(context, recipeId, { id: before?.id ?? newId(), content })
}
