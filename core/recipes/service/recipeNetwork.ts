import type { NoteId, ThingId } from '../../ids/recordId'
import type {
  AdoptionAnswer,
  AdoptionRequest,
  FoodMatches,
  ReadingAnswer,
  ReadingChoices,
  ReadingJob,
  ReadingRequest,
  ReadingRestoreAnswer,
  ReadingRestoreRequest,
  ReadingSelectionAnswer,
  ReadingSelectionRequest,
  ReadRecipesAnswer,
  RereadAnswer,
  RereadList,
} from '../../wire/recipes'
import type { StepClipAnswer } from '../../wire/stepClip'
import type { FoodRecord } from '../records/recordContents'

/**
 * Recipe requests to the server. New and changed recipes arrive through sync, not in the
 * answers. Expected failures, such as an unavailable source, are answers with their own `status`.
 * Others throw an error.
 */
export type RecipeNetwork = {
  readRecipes(noteId: NoteId, requestId: string): Promise<ReadRecipesAnswer>

  readSource(recipeId: ThingId, request: ReadingRequest): Promise<ReadingAnswer>
  sourceJob(recipeId: ThingId, jobId: string): Promise<ReadingJob>
  cancelSourceJob(recipeId: ThingId, jobId: string): Promise<ReadingJob>

  /** The recipes a job found, each with the saved recipes it could become a new version of. */
  choices(recipeId: ThingId, jobId: string): Promise<ReadingChoices>
  select(
    recipeId: ThingId,
    jobId: string,
    request: ReadingSelectionRequest,
  ): Promise<ReadingSelectionAnswer>
  restore(
    recipeId: ThingId,
    jobId: string,
    request: ReadingRestoreRequest,
  ): Promise<ReadingRestoreAnswer>

  adoptOlder(recipeId: ThingId, request: AdoptionRequest): Promise<AdoptionAnswer>

  matchFoods(recipeId: ThingId): Promise<FoodMatches>
  searchFoods(query: string): Promise<FoodRecord[]>

  reread(
    recipeId: ThingId,
    request: { idempotencyKey: string; retry?: boolean },
  ): Promise<RereadAnswer>
  /** Saved recipes that were never read from their source, couldn't be read, or wait for review. */
  rereadList(): Promise<RereadList>
  rereadNext(recipeId: ThingId, request: { retry: boolean }): Promise<RereadAnswer>

  stepClip(step: ClipStep): Promise<StepClipAnswer>
}

export type ClipStep = { recipeId: ThingId; revisionId: string; stepId: string; sessionId?: string }
