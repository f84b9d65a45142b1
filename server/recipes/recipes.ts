import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { isBlank } from '@fendles/core/ids/textFolding'
import type { ReadRecipesAnswer } from '@fendles/core/wire/recipes'
import { NoAnswerError, ProviderUnavailableError } from '../ai/ai'
import type { Job } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import { refreshNote } from '../notes/changeNoteText'
import { isAiAllowed } from '../people/personSettings'
import { linkOfNote } from '../sources/linkOfNote'
import { sourceOf } from '../sources/sourceRows'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'
import { source_words } from '../storage/serverTables'
import { askForRecipes, mayContainRecipe } from './askForRecipes'
import { deleteSpareCopy, findDeletedTexts } from './deleteSpareCopy'
import { addNotesReadEarlier, notesToReadAgain, readTextLater } from './readTextOnce'
import { type AllInNote, createRecipeReadings, type RecipeParts } from './recipeReadings'
import {
  type Note,
  type NoteRecipe,
  OWN_TEXT,
  type RecipeSource,
  recipeSourcesOf,
  recipesFoundByModel,
  recipesInSource,
  saveRecipesFoundByModel,
} from './recipesOfNote'
import { followRecipe, type SavedRecipe } from './saveRecipes'
import { hideUnread, isLookedFor, showUnread } from './unreadRecipe'

/** After a note's last edit, wait this long to update recipes that the person has changed. */
const QUIET_MS = 60_000

type RequestAnswer = Omit<ReadRecipesAnswer, 'workflowId'>

const NOTHING_TO_READ: RequestAnswer = { status: 'nothing_to_read' }

export type Recipes = ReturnType<typeof createRecipes>

/** Finds and saves recipes in notes, their files and their web pages. */
export function createRecipes(parts: RecipeParts) {
  const { db, ai, files, jobs, sources, wakeUps } = parts

  function liveNote(rows: AccountRows, noteId: NoteId): Note | null {
    const note = refreshNote(rows, noteId, isoNow())
    return note?.deleted_at === null && note.parent_item_id === null ? note : null
  }

  async function allIn(
    rows: AccountRows,
    { note, isAsked }: { note: Note; isAsked: boolean },
    stopped: AbortSignal,
  ): Promise<AllInNote> {
    const recipeSources = await recipeSourcesOf(rows, { files, note, isAsked }, stopped)
    const recipes: NoteRecipe[] = []
    for (const source of recipeSources) {
      await nextTurn()
      recipes.push(...recipesInSource(rows, note, source))
    }
    return { recipeSources, recipes }
  }

  async function save(
    rows: AccountRows,
    { note, isAsked }: { note: Note; isAsked: boolean },
    stopped: AbortSignal,
  ) {
    const { recipeSources, recipes } = await allIn(rows, { note, isAsked }, stopped)
    const quietSince = isoNow(new Date(Date.now() - QUIET_MS))
    const options = { isAsked, isBeingWritten: note.updated_at > quietSince }
    const outcomes = new Set<string>()
    for (const recipe of recipes) {
      await nextTurn()
      const saved = saveOne(rows, note.id, (current) => {
        // Somebody has changed the text in the meantime, so the note will be read again.
        if (recipe.source.id === OWN_TEXT && current.content !== note.content) return null
        return followRecipe({ rows, now: isoNow() }, current, { recipe, recipes, ...options })
      })
      if (saved) outcomes.add(saved.outcome)
    }
    if (outcomes.has('later')) {
      jobs.add({ kind: 'read_recipes', account: rows.account, subject: note.id }, QUIET_MS)
    }
    return {
      recipes,
      isNew: outcomes.has('saved') || outcomes.has('removed'),
      hasRemoved: outcomes.has('removed') || undefined,
      sourcesForModel: recipeSources.filter(
        (source) =>
          !recipes.some((recipe) => recipe.source === source) &&
          !isBlank(source.text) &&
          !recipesFoundByModel(rows, note, source),
      ),
      isUnread: recipeSources.some(({ unread }) => unread === 'page'),
    }
  }

  /** If one recipe fails, the others are still saved. */
  function saveOne(
    rows: AccountRows,
    noteId: NoteId,
    work: (note: Note) => SavedRecipe | null,
  ): SavedRecipe | null {
    try {
      return transaction(db, () => {
        const note = liveNote(rows, noteId)
        return note && work(note)
      })
    } catch (error) {
      if (isStorageTrouble(error)) throw error
      console.error(error)
      return null
    }
  }

  async function removeSpareCopies(
    rows: AccountRows,
    noteId: NoteId,
    recipes: readonly NoteRecipe[],
  ): Promise<void> {
    for (const left of findDeletedTexts({ rows, now: isoNow() }, noteId, recipes)) {
      // Lets waiting requests run first, because each recipe is compared with whole notes.
      await nextTurn()
      transaction(db, () => {
        const subject = deleteSpareCopy({ rows, now: isoNow() }, left)
        if (subject) jobs.add({ kind: 'read_recipes', account: rows.account, subject })
      })
    }
  }

  function readLater(rows: AccountRows, noteId: NoteId): void {
    transaction(db, () => {
      const note = liveNote(rows, noteId)
      if (note) readTextLater(rows, note)
    })
  }

  function readAgain(only: AccountId | null): void {
    transaction(db, () => {
      for (const { account, noteId } of notesToReadAgain(db, only)) {
        jobs.addNew({ kind: 'read_recipes', account, subject: noteId })
      }
    })
  }

  async function askModel(
    rows: AccountRows,
    { note, recipeSources }: { note: Note; recipeSources: readonly RecipeSource[] },
    stopped: AbortSignal,
  ): Promise<NoAnswerError | null> {
    let failure: NoAnswerError | null = null
    if (!ai) return failure
    for (const source of recipeSources) {
      try {
        const recipes = await askForRecipes(ai(rows.account), source.text, stopped)
        saveRecipesFoundByModel(rows, note, { source, recipes })
      } catch (error) {
        if (!(error instanceof NoAnswerError)) throw error
        console.error('Could not find the recipes in a text.', String(error))
        failure = error
      }
    }
    return failure
  }

  return {
    ...createRecipeReadings({ ...parts, liveNote, allIn, askModel }),

    /** Reads all notes that were last read with older rules. */
    readWithNewRules(): void {
      addNotesReadEarlier(db)
      readAgain(null)
    },

    /** Reads the notes that were written while AI was off. Call this when the person turns it on. */
    readWaiting: (account: AccountId) => readAgain(account),

    async findRecipes({ kind, account, subject }: Job, stopped: AbortSignal): Promise<void> {
      const rows = accountRows(db, account)
      const noteId = idFrom<NoteId>(subject)
      if (!isAiAllowed(db, account)) return readLater(rows, noteId)
      const isAsked = isLookedFor(rows, noteId)
      // Jobs of other kinds have already read the page, so only this kind has to read it again.
      if (isAsked && kind === 'read_recipes') await sources.lookAgain({ account, subject }, stopped)

      const note = transaction(db, () => liveNote(rows, noteId))
      if (!note) return
      let result = await save(rows, { note, isAsked }, stopped)
      // No model reads imported notes unless the person asks, because there can be thousands of them.
      const recipeSources = result.sourcesForModel.filter(
        ({ text }) => isAsked || (note.source !== 'import' && mayContainRecipe(text)),
      )
      let failure: NoAnswerError | null = null
      if (ai && recipeSources.length > 0) {
        failure = await askModel(rows, { note, recipeSources }, stopped)
        // Use the note's current text, because it may have changed in the meantime.
        const current = transaction(db, () => liveNote(rows, noteId))
        if (!current) return
        result = await save(rows, { note: current, isAsked }, stopped)
      }
      const { recipes, isUnread } = result
      if (!failure) await removeSpareCopies(rows, noteId, recipes)
      const context = { rows, now: isoNow() }
      if (recipes.length === 0 && (isUnread || isAsked)) {
        showUnread(context, note, 'none', failure ? 'failed' : undefined)
      } else hideUnread(context, noteId)
      wakeUps.wake(account)
      if (failure instanceof ProviderUnavailableError) throw failure
    },

    async readOnRequest(
      account: AccountId,
      noteId: NoteId,
      stopped: AbortSignal,
    ): Promise<RequestAnswer> {
      const rows = accountRows(db, account)
      const note = transaction(db, () => liveNote(rows, noteId))
      if (!note) return NOTHING_TO_READ
      // The server can't watch videos. If it finds no recipe, `is_recipe` makes it add an empty
      // one, which the person can fill in.
      if (sourceOf(rows, noteId)?.kind === 'video') {
        rows.update(source_words, noteId, { is_recipe: true })
      }
      const request = { note, isAsked: true }
      const { isNew, hasRemoved, recipes, sourcesForModel, isUnread } = await save(
        rows,
        request,
        stopped,
      )
      wakeUps.wake(account)
      if (isNew) return { status: 'reading', hasRemoved }
      const source = sourceOf(rows, noteId)
      // While the page is still being read, no job is needed: the server looks for recipes as soon as it has the page.
      const isBeingRead = source?.read_status === 'reading'
      const isPageUnread = source
        ? isBeingRead || source.read_status === 'failed' || isUnread
        : linkOfNote(note)
      const isModelWanted = ai !== null && sourcesForModel.length > 0
      if (recipes.length > 0 || !(isPageUnread || isModelWanted)) return NOTHING_TO_READ
      showUnread({ rows, now: isoNow() }, note, 'looking')
      if (!isBeingRead && (source || !sources.readAgain(account, noteId))) {
        jobs.add({ kind: 'read_recipes', account, subject: noteId })
      }
      wakeUps.wake(account)
      return { status: 'reading' }
    },
  }
}
