import { ApiError } from '@fendles/app/base/api/ApiError'
import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { request } from '@fendles/app/base/api/request'
import { withQuery } from '@fendles/app/base/api/withQuery'
import { phoneClient, requireSameAccount } from '@fendles/app/base/library/phoneClient'
import type { ClipStep, RecipeNetwork } from '@fendles/core/recipes/service/recipeNetwork'
import { isRecord } from '@fendles/core/values/recordOf'
import { paths } from '@fendles/core/wire/paths'
import {
  adoptionAnswerSchema,
  foodMatchesSchema,
  foodSearchAnswerSchema,
  type RereadAnswer,
  readingAnswerSchema,
  readingChoicesSchema,
  readingJobSchema,
  readingRestoreAnswerSchema,
  readingSelectionAnswerSchema,
  readRecipesAnswerSchema,
  readRereadAnswer,
  rereadListSchema,
} from '@fendles/core/wire/recipes'
import { readNoStepClip, type StepClipAnswer, stepClipSchema } from '@fendles/core/wire/stepClip'
import { z } from 'zod'

/** Each request throws an error if another library is opened before the server answers. */
export function openRecipeNetwork(client = phoneClient()): RecipeNetwork {
  async function ofThisAccount<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    requireSameAccount(client)
    const answer = await ask()
    requireSameAccount(client)
    return answer
  }
  const ask: typeof askService = (...args) => ofThisAccount(() => askService(...args))
  const askToReread = (path: string, body: object) => ofThisAccount(() => rereadAt(path, body))

  return {
    readRecipes: (noteId, requestId) =>
      ask(paths.note.readRecipes(noteId), readRecipesAnswerSchema, { requestId }),

    readSource: (recipeId, wanted) => ask(paths.recipe.read(recipeId), readingAnswerSchema, wanted),

    sourceJob: (recipeId, jobId) => ask(paths.recipe.readJob(recipeId, jobId), readingJobSchema),

    cancelSourceJob: (recipeId, jobId) =>
      ask(paths.recipe.cancelJob(recipeId, jobId), readingJobSchema, {}),

    choices: (recipeId, jobId) =>
      ask(paths.recipe.jobChoices(recipeId, jobId), readingChoicesSchema),

    select: (recipeId, jobId, wanted) =>
      ask(paths.recipe.selectFromJob(recipeId, jobId), readingSelectionAnswerSchema, wanted),

    restore: (recipeId, jobId, wanted) =>
      ask(paths.recipe.restoreFromJob(recipeId, jobId), readingRestoreAnswerSchema, wanted),

    adoptOlder: (recipeId, wanted) =>
      ask(paths.recipe.adoptOlder(recipeId), adoptionAnswerSchema, wanted),

    matchFoods: (recipeId) => ask(paths.thing.recipeMatches(recipeId), foodMatchesSchema, {}),

    async searchFoods(query) {
      const q = query.trim()
      if (q === '') return []
      const path = withQuery(paths.thing.searchFoods, { q })
      return (await ask(path, foodSearchAnswerSchema)).foods
    },

    reread: (recipeId, wanted) => askToReread(paths.recipe.reread(recipeId), wanted),

    rereadList: () => ask(paths.recipe.rereads, rereadListSchema),

    rereadNext: (recipeId, { retry }) => askToReread(paths.recipe.nextReread, { recipeId, retry }),

    stepClip: (step) => ofThisAccount(() => clipAt(clipPath(paths.recipe.clip, step))),
  }
}

/** Sends a POST request if there is a body. Refusals that match the schema are returned as answers. */
async function askService<Schema extends z.ZodType>(
  path: string,
  schema: Schema,
  body?: object,
): Promise<z.output<Schema>> {
  try {
    return await request(path, schema, body && { method: 'POST', body: JSON.stringify(body) })
  } catch (error) {
    if (!(error instanceof ApiError)) throw error
    const refusal = schema.safeParse(refusalIn(error))
    if (refusal.success) return refusal.data
    throw new ApiError(wordingOf(error), error.kind, error.status, error.body, error)
  }
}

function wordingOf({ kind }: ApiError): string {
  return kind === 'parse'
    ? 'The recipe service returned an unreadable response.'
    : 'The recipe request did not finish.'
}

async function rereadAt(path: string, body: object): Promise<RereadAnswer> {
  try {
    return readRereadAnswer(
      await request(path, z.unknown(), { method: 'POST', body: JSON.stringify(body) }),
    )
  } catch (error) {
    if (!(error instanceof ApiError) || error.kind === 'network') throw error
    return readRereadAnswer(refusalIn(error))
  }
}

/**
 * The refusal in an error response. General errors for missing consent or a missing record have no `status`, so it is
 * added.
 */
function refusalIn(error: ApiError): unknown {
  if (isAiConsentRequired(error)) return { status: 'consent_required' }
  if (error.status === 404 && !hasStatus(error.body)) return { status: 'not_found' }
  return error.status === 500 ? null : error.body
}

function hasStatus(body: unknown): boolean {
  return isRecord(body) && 'status' in body
}

async function clipAt(path: string): Promise<StepClipAnswer> {
  try {
    return await request(path, stepClipSchema)
  } catch (error) {
    if (!(error instanceof ApiError)) throw error
    return error.kind === 'network' ? { status: 'offline' } : readNoStepClip(error.body)
  }
}

function clipPath(
  pathOf: typeof paths.recipe.clip,
  { recipeId, revisionId, stepId, sessionId }: ClipStep,
): string {
  return withQuery(pathOf(recipeId, revisionId, stepId), { sessionId })
}
