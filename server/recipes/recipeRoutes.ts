import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { recipeContextOf, recipeContextsEqual } from '@fendles/core/recipes/records/recipeContext'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { extractPdfRecipesRequestSchema } from '@fendles/core/wire/pdfDocument'
import {
  type AdoptionAnswer,
  adoptionRequestSchema,
  nextRereadRequestSchema,
  type ReadRecipesAnswer,
  readingRequestSchema,
  readingRestoreRequestSchema,
  readingSelectionRequestSchema,
  readRecipesRequestSchema,
  rereadRequestSchema,
} from '@fendles/core/wire/recipes'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { addFromFile, recipesToPick } from './addFromFile'
import { createFirstVersion } from './addVersion'
import { readingChoices, restoreRecipe, selectRecipes } from './readingChoices'
import { recipeRecords } from './recipeRecords'
import { rereadList } from './rereadList'
import { findJob, jobAnswer, jobsOf } from './sourceJobs'

type RequestContext = Context<SignedInEnv>

export function recipeRoutes({ db, files, recipes, wakeUps }: ServerContext) {
  const routes = new Hono<SignedInEnv>()
  const rowsOf = (c: RequestContext) => accountRows(db, c.get('userId'))
  const recipeIn = (c: RequestContext) => idFrom<ThingId>(c.req.param('id') ?? '')
  const jobIn = (c: RequestContext) => c.req.param('job') ?? ''
  const context = (c: RequestContext) => ({ rows: rowsOf(c), now: isoNow() })
  const isAllowed = (c: RequestContext) => isAiAllowed(db, c.get('userId'))
  const consentRequired = (c: RequestContext) => c.json({ status: 'consent_required' }, 403)
  const notFound = (c: RequestContext) => c.json({ status: 'not_found' }, 404)

  const reviewIn = (c: RequestContext) =>
    recipes.reviewOf(c.get('userId'), { recipeId: recipeIn(c), jobId: jobIn(c) }, c.req.raw.signal)

  function write<Result>(c: RequestContext, work: () => Result): Result {
    const result = transaction(db, work)
    wakeUps.wake(c.get('userId'))
    return result
  }

  routes.post(paths.note.readRecipes(':id'), async (c) => {
    const { requestId } = await readBody(c, readRecipesRequestSchema)
    if (!isAllowed(c)) return aiNotAllowed(c)
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const answer = await recipes.readOnRequest(c.get('userId'), noteId, c.req.raw.signal)
    const workflowId = answer.status === 'reading' ? requestId : null
    return c.json({ ...answer, workflowId } satisfies ReadRecipesAnswer)
  })

  routes.post(paths.files.addRecipes(':id', ':file'), async (c) => {
    const { recipeKeys } = await readBody(c, extractPdfRecipesRequestSchema)
    if (!isAllowed(c)) return aiNotAllowed(c)
    const [noteId, fileId = ''] = [idFrom<NoteId>(c.req.param('id') ?? ''), c.req.param('file')]
    const inFile = await recipesToPick(rowsOf(c), { files, noteId, fileId }, c.req.raw.signal)
    const results = write(c, () => addFromFile(context(c), inFile, { noteId, recipeKeys }))
    return c.json({ results })
  })

  routes.get(paths.recipe.rereads, (c) => c.json(rereadList(rowsOf(c))))

  routes.post(paths.recipe.nextReread, async (c) => {
    const { recipeId } = await readBody(c, nextRereadRequestSchema)
    if (!isAllowed(c)) return consentRequired(c)
    return c.json(recipes.rereadRecipe(c.get('userId'), recipeId))
  })

  routes.post(paths.recipe.reread(':id'), async (c) => {
    const { idempotencyKey } = await readBody(c, rereadRequestSchema)
    if (!isAllowed(c)) return consentRequired(c)
    return c.json(recipes.rereadRecipe(c.get('userId'), recipeIn(c), idempotencyKey))
  })

  routes.post(paths.recipe.read(':id'), async (c) => {
    const request = await readBody(c, readingRequestSchema)
    if (!isAllowed(c)) return consentRequired(c)
    const answer = recipes.startReading(c.get('userId'), recipeIn(c), request)
    return c.json(answer, answer.status === 'not_found' ? 404 : 200)
  })

  routes.get(paths.recipe.read(':id'), (c) => {
    const [job] = jobsOf(context(c), recipeIn(c))
    return job ? c.json(jobAnswer(job)) : notFound(c)
  })

  routes.get(paths.recipe.readJob(':id', ':job'), (c) => {
    const job = findJob(context(c), recipeIn(c), jobIn(c))
    return job ? c.json(jobAnswer(job)) : notFound(c)
  })

  routes.post(paths.recipe.cancelJob(':id', ':job'), (c) => {
    const job = recipes.cancelReading(c.get('userId'), recipeIn(c), jobIn(c))
    wakeUps.wake(c.get('userId'))
    return job ? c.json(jobAnswer(job)) : notFound(c)
  })

  routes.get(paths.recipe.jobChoices(':id', ':job'), async (c) => {
    const review = await reviewIn(c)
    return review ? c.json(readingChoices(context(c), review)) : notFound(c)
  })

  routes.post(paths.recipe.selectFromJob(':id', ':job'), async (c) => {
    const choices = await readBody(c, readingSelectionRequestSchema)
    const review = await reviewIn(c)
    return review ? c.json(write(c, () => selectRecipes(context(c), review, choices))) : notFound(c)
  })

  routes.post(paths.recipe.restoreFromJob(':id', ':job'), async (c) => {
    const request = await readBody(c, readingRestoreRequestSchema)
    const review = await reviewIn(c)
    return review ? c.json(write(c, () => restoreRecipe(context(c), review, request))) : notFound(c)
  })

  routes.post(paths.recipe.adoptOlder(':id'), async (c) => {
    const { expected } = await readBody(c, adoptionRequestSchema)
    const answer = write(c, (): AdoptionAnswer => {
      const { rows, now } = context(c)
      const thing = rows.find(things, recipeIn(c))
      if (thing?.deleted_at !== null) return { status: 'not_found' }
      const [version] = versionsOf(recipeRecords(rows, thing.id))
      if (version) return { status: 'already_available', sourceRevisionId: version.id }
      const records = rows.where(recipe_records, Sql`"recipe_id" = ?`, thing.id)
      const isSame = recipeContextsEqual(expected, recipeContextOf(thing, records))
      if (!isSame) return { status: 'changed' }
      const sourceRevisionId = createFirstVersion({ rows, now }, thing)
      return sourceRevisionId ? { status: 'adopted', sourceRevisionId } : { status: 'empty' }
    })
    return c.json(answer, answer.status === 'not_found' ? 404 : 200)
  })
  return routes
}
