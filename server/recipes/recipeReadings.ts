import { isoNow } from '@fendles/core/dates/rowTime'
import {
  type AccountId,
  idFrom,
  type NoteId,
  newId,
  type ThingId,
} from '@fendles/core/ids/recordId'
import type { SourceJob } from '@fendles/core/recipes/records/recordContents'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type {
  ReadingAnswer,
  ReadingJob,
  ReadingRequest,
  RereadAnswer,
} from '@fendles/core/wire/recipes'
import { type Ai, NoAnswerError } from '../ai/ai'
import type { ForPerson } from '../ai/openProvider'
import type { StoredFiles } from '../files/storedFiles'
import type { Job, Jobs } from '../jobs/jobs'
import type { LinkFailure } from '../links/linkReading'
import type { Thing } from '../operations/thingOf'
import { isAiAllowed } from '../people/personSettings'
import type { Sources } from '../sources/sources'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { recipe_origins } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { createFirstVersion } from './addVersion'
import type { Review } from './readingChoices'
import { findOrigins } from './recipeOrigins'
import { type Context, writeRecipeRecord } from './recipeRecords'
import type { Note, NoteRecipe, RecipeSource } from './recipesOfNote'
import { addToRecipe } from './saveRecipes'
import {
  dropOldJobs,
  findJob,
  foundInJob,
  hasResult,
  isUnderWay,
  type JobRecord,
  jobAnswer,
  jobsOf,
  newJob,
} from './sourceJobs'

export type RecipeParts = {
  db: Database
  ai: ForPerson<Ai> | null
  files: StoredFiles
  jobs: Jobs
  sources: Sources
  wakeUps: WakeUps
}

export type AllInNote = { recipeSources: RecipeSource[]; recipes: NoteRecipe[] }

type Parts = RecipeParts & {
  liveNote(rows: AccountRows, noteId: NoteId): Note | null
  /** Finds all recipes in a note, its files and its web page. */
  allIn(
    rows: AccountRows,
    request: { note: Note; isAsked: boolean },
    stopped: AbortSignal,
  ): Promise<AllInNote>
  /** Returns an error if the model didn't answer for one of the sources. */
  askModel(
    rows: AccountRows,
    request: { note: Note; recipeSources: readonly RecipeSource[] },
    stopped: AbortSignal,
  ): Promise<NoAnswerError | null>
}

type Reading = { failure: LinkFailure | NoAnswerError | null; recipes: readonly NoteRecipe[] }

/** Reads the source of a single recipe again when the person asks for it. */
export function createRecipeReadings(parts: Parts) {
  const { db, jobs, sources, wakeUps, liveNote, allIn, askModel } = parts

  function change(context: Context, job: JobRecord, changes: Partial<SourceJob>): void {
    const content = { ...job.content, ...changes }
    writeRecipeRecord(context, job.recipeId, { id: job.id, content })
  }

  function begin(
    context: Context,
    recipeId: ThingId,
    { itemId, ...request }: ReadingRequest,
  ): ReadingJob {
    dropOldJobs(context, recipeId, itemId)
    const title = context.rows.find(things, recipeId)?.name ?? ''
    const { idempotencyKey: id, recipeKey = null, sourceOrigin } = request
    const recipes = [{ key: recipeKey, title, sourceOrigin: sourceOrigin ?? undefined }]
    const content = newJob(itemId, { recipes })
    writeRecipeRecord(context, recipeId, { id, content })
    jobs.add({ kind: 'read_recipe', account: context.rows.account, subject: id })
    return jobAnswer({ id, content })
  }

  function findJobRecipe(
    { rows }: Context,
    { recipeId, content }: JobRecord,
    recipes: readonly NoteRecipe[],
  ) {
    const [requested] = content.recipes
    const origins = findOrigins({ rows }, content.itemId, recipes)
    const recipe =
      recipes.find(
        ({ key, source }) => key === requested?.key && source.origin === requested.sourceOrigin,
      ) ??
      recipes.find((one) => origins.get(one)?.recipe_id === recipeId) ??
      // The note's only recipe, unless another saved recipe came from it.
      recipes.find((one) => recipes.length === 1 && !origins.has(one))
    return recipe ? { recipe, origin: origins.get(recipe) ?? null } : null
  }

  function resultOf(
    context: Context,
    job: JobRecord,
    { thing, failure, recipes }: Reading & { thing: Thing },
  ): Partial<SourceJob> {
    const { rows } = context
    const note = liveNote(rows, job.content.itemId)
    if (!note) return { status: 'failed', error: 'The recipe’s note was deleted.' }
    const jobRecipe = findJobRecipe(context, job, recipes)
    const isOfPage = !jobRecipe || jobRecipe.recipe.source.url !== null
    if (failure && isOfPage) return { status: 'failed', error: wordingOf(failure) }
    const found = foundInJob(note.id, recipes)
    if (!jobRecipe) {
      createFirstVersion(context, thing)
      // None of the note's recipes is known to be the saved one, so the person has to choose.
      if (recipes.length > 0) return { ...found, status: 'incomplete' }
      const hasOrigin = rows.where(recipe_origins, Sql`"recipe_id" = ?`, job.recipeId).length > 0
      return hasOrigin ? SOURCE_HAS_LESS : { ...found, status: 'ready' }
    }
    const added = addToRecipe(context, note, { ...jobRecipe, recipeId: job.recipeId })
    if (added.outcome !== 'saved') {
      return { ...found, status: 'ready', ...(added.outcome === 'less' && SOURCE_HAS_LESS) }
    }
    const { selection = 'moved', carryFailed, carryOverId, versionId } = added
    return {
      ...found,
      status: 'ready',
      selection,
      carryFailed,
      carryOverId,
      savedVersionId: selection === 'kept' ? versionId : undefined,
    }
  }

  function finish(rows: AccountRows, jobId: string, reading: Reading): void {
    const context = { rows, now: isoNow() }
    const job = jobIn(rows, jobId)
    const thing = job && rows.find(things, job.recipeId)
    // The job was cancelled in the meantime.
    if (!job || !isUnderWay(job) || !thing) return
    // If the recipe was deleted, the job must end too. Otherwise a restored recipe couldn't be read again.
    const isDeleted = thing.deleted_at !== null
    change(
      context,
      job,
      isDeleted ? { status: 'canceled' } : resultOf(context, job, { thing, ...reading }),
    )
  }

  function noteOf(rows: AccountRows, recipeId: ThingId): Note | null {
    const origins = rows.where(recipe_origins, Sql`"recipe_id" = ?`, recipeId)
    const ofRecipe = Sql`"entity_id" = ? AND "deleted_at" IS NULL`
    const linked = rows.where(thingLinks, ofRecipe, recipeId).map(({ item_id }) => item_id)
    const sourceNoteIds = linked.filter((id) => origins.some(({ note_id }) => note_id === id))
    for (const id of [...sourceNoteIds, ...linked]) {
      const note = liveNote(rows, id)
      if (note) return note
    }
    return null
  }

  return {
    startReading(account: AccountId, recipeId: ThingId, request: ReadingRequest): ReadingAnswer {
      const rows = accountRows(db, account)
      const context = { rows, now: isoNow() }
      return transaction(db, () => {
        if (rows.find(things, recipeId)?.deleted_at !== null) return { status: 'not_found' }
        const existing = jobIn(rows, request.idempotencyKey)
        if (existing) {
          const isSame =
            existing.recipeId === recipeId && existing.content.itemId === request.itemId
          return isSame ? jobAnswer(existing) : { status: 'idempotency_conflict' }
        }
        const running = jobsOf(context, recipeId).find(isUnderWay)
        if (running) return { status: 'already_running', jobId: running.id }
        if (!liveNote(rows, request.itemId)) return { status: 'source_unavailable' }
        return begin(context, recipeId, request)
      })
    },

    rereadRecipe(
      account: AccountId,
      recipeId: ThingId,
      idempotencyKey: string = newId(),
    ): RereadAnswer {
      const rows = accountRows(db, account)
      const thing = rows.find(things, recipeId)
      if (thing?.deleted_at !== null || thing.kind !== 'recipe') return { status: 'not_found' }
      const note = transaction(db, () => noteOf(rows, recipeId))
      // Without a note, the recipe has no source that could be read again.
      if (!note) {
        transaction(db, () => createFirstVersion({ rows, now: isoNow() }, thing))
        return { status: 'current' }
      }
      const answer = this.startReading(account, recipeId, { itemId: note.id, idempotencyKey })
      if (answer.status === 'already_running') return answer
      if (!('issues' in answer)) return { status: 'failed', jobId: null }
      const { status, jobId } = answer
      if (status === 'queued' || status === 'running') return { status, jobId }
      return status === 'ready' || status === 'incomplete'
        ? { status: 'current' }
        : { status: 'failed', jobId }
    },

    /** Null if the job has no result or its note was deleted. */
    async reviewOf(
      account: AccountId,
      { recipeId, jobId }: { recipeId: ThingId; jobId: string },
      stopped: AbortSignal,
    ): Promise<Review | null> {
      const rows = accountRows(db, account)
      const job = findJob({ rows }, recipeId, jobId)
      const note =
        job && hasResult(job) ? transaction(db, () => liveNote(rows, job.content.itemId)) : null
      return job && note
        ? { job, note, ...(await allIn(rows, { note, isAsked: true }, stopped)) }
        : null
    },

    /** Also hides a failed reading, for example if the page no longer exists. */
    cancelReading(account: AccountId, recipeId: ThingId, jobId: string): JobRecord | null {
      const rows = accountRows(db, account)
      const context = { rows, now: isoNow() }
      return transaction(db, () => {
        const job = findJob(context, recipeId, jobId)
        if (job && !hasResult(job)) change(context, job, { status: 'canceled' })
        return findJob(context, recipeId, jobId)
      })
    },

    async readRecipe({ account, subject: jobId }: Job, stopped: AbortSignal): Promise<void> {
      const rows = accountRows(db, account)
      const noteId = transaction(db, () => {
        const job = jobIn(rows, jobId)
        if (!job || !isUnderWay(job)) return null
        const isAllowed = isAiAllowed(db, account)
        change({ rows, now: isoNow() }, job, { status: isAllowed ? 'running' : 'interrupted' })
        return isAllowed ? job.content.itemId : null
      })
      wakeUps.wake(account)
      if (!noteId) return
      let failure: Reading['failure'] = await sources.lookAgain(
        { account, subject: noteId },
        stopped,
      )
      const lookInNote = async () => {
        const note = transaction(db, () => liveNote(rows, noteId))
        return note && { note, ...(await allIn(rows, { note, isAsked: true }, stopped)) }
      }
      let found = await lookInNote()
      if (found?.recipes.length === 0) {
        const recipeSources = found.recipeSources.filter(({ text }) => text !== '')
        const unanswered = await askModel(rows, { note: found.note, recipeSources }, stopped)
        found = await lookInNote()
        if (found?.recipes.length === 0) failure ??= unanswered
      }
      const recipes = found?.recipes ?? []
      transaction(db, () => finish(rows, jobId, { failure, recipes }))
      wakeUps.wake(account)
    },

    /** Called for a job that has repeatedly crashed the server. */
    giveUpRecipe({ account, subject: jobId }: Job): void {
      const rows = accountRows(db, account)
      const job = jobIn(rows, jobId)
      if (job && isUnderWay(job)) change({ rows, now: isoNow() }, job, { status: 'interrupted' })
    },
  }
}

const SOURCE_HAS_LESS = {
  status: 'incomplete',
  issues: [
    {
      field: 'reading',
      reason: 'The source now has less than your saved recipe, so nothing was changed.',
      acknowledged: false,
    },
  ],
} satisfies Partial<SourceJob>

function wordingOf(readingFailure: LinkFailure | NoAnswerError): string {
  if (readingFailure instanceof NoAnswerError) return 'The AI provider didn’t answer.'
  const { reason, failure } = readingFailure
  if (reason === 'http_404' || reason === 'http_410') return 'The page is no longer there.'
  if (failure === 'login_required') return 'The page asks for a login.'
  return 'The page didn’t answer.'
}

function jobIn(rows: AccountRows, jobId: string): JobRecord | null {
  const record = rows.find(recipe_records, idFrom(jobId))
  return record ? findJob({ rows }, record.recipe_id, jobId) : null
}
