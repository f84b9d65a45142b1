import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import type {
  FirstVersionWrite,
  GuardedWrite,
  LocalKey,
  RecipeStore,
  RecordWrite,
} from '@fendles/core/recipes/reader/recipeStore'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import { readOnce } from '../reads/makeRead'
import { recipeOfRow, recipesRead } from '../reads/recipes/recipesRead'
import { backUpTyping, deleteBackup, rememberSaved } from '../writes/backUpTyping'
import {
  endSavedRecipeCook,
  finishSavedRecipeCook,
  undoSavedRecipeFinish,
} from '../writes/recipes/savedCooks'
import { writeRecipeAction } from '../writes/recipes/writeRecipeAction'
import { writeRecipeRecord } from '../writes/recipes/writeRecipeRecord'
import type { WriteContext } from '../writes/runWrite'
import { changeTimesMade } from '../writes/things/recipesMade'
import type { WritableLibrary } from '../writes/writableLibrary'
import { recipeLocalName } from './recipeLocalName'

/** Connects `RecipeReader` to an open library. */
export function openRecipeStore(library: OpenLibrary): RecipeStore {
  return {
    async read(recipeId, cookId) {
      const [row] = await readOnce(library.db, recipesRead([recipeId], cookId))
      if (row) return recipeOfRow(row)
      throw new Error(`There is no recipe ${recipeId} in this library.`)
    },
    writeGuardedRecords: (write) => library.write(writeGuardedRecords, write),
    writeRecord: (recipeId, record) => library.write(writeRecord, recipeId, record),
    finishCook: (cook) => library.write(finishCook, cook),
    endCook: (cook) => library.write(endSavedRecipeCook, cook),
    undoFinish: (cook) => library.write(undoFinish, cook),
    writeFirstVersion: (first) => library.write(writeFirstVersion, first),

    async getLocal(key) {
      const { db, userId } = library
      if (userId === null) return null
      const name = recipeLocalName(userId, key)
      const text = await readLibraryFact(db, name)
      if (isTyped(key)) rememberSaved(db, name, text)
      return text
    },
    async setLocal(key, value) {
      const { db, userId } = library
      if (userId === null || !isTyped(key)) return library.write(setLocal, key, value)
      const entry = { name: recipeLocalName(userId, key), text: value }
      backUpTyping(library, entry)
      const backup = db.typingBackup.get(entry.name)
      const isNewest = () => db.typingBackup.get(entry.name) === backup
      await library.write(async (ctx) => {
        // While letters are typed faster than they are saved, save only the newest text. A backup only knows the last
        // few texts that it can be based on, so it wouldn't be restored over an older one.
        if (!isNewest()) return
        rememberSaved(db, entry.name, value)
        await setLocal(ctx, key, value)
      })
      if (isNewest()) deleteBackup(library, entry.name)
    },
    replaceLocal: (key, change) => library.write(replaceLocal, key, change),
  }
}

type OpenLibrary = WritableLibrary & { readonly userId: AccountId | null }

const isTyped = ([kind]: LocalKey) => kind === 'typed-edit'

async function writeGuardedRecords(
  ctx: WriteContext,
  { recipeId, context, records, endsLocal }: GuardedWrite,
): Promise<string> {
  const action = {
    recipeId,
    recipePrecondition: context,
    taskPreconditions: [],
    operations: records.map((record) => operationOf(ctx, recipeId, record)),
  }
  const opId = await writeRecipeAction(ctx, action)
  if (endsLocal) await setLocal(ctx, endsLocal, null)
  return opId
}

function writeFirstVersion(
  ctx: WriteContext,
  { recipeId, noteId, context, version, selection }: FirstVersionWrite,
): Promise<string> {
  return writeRecipeAction(ctx, {
    recipeId,
    recipePrecondition: context,
    taskPreconditions: [],
    operations: [version, selection].map((record) =>
      operationOf(ctx, recipeId, { ...record, expectedRevision: 0 }),
    ),
    legacyAdoption: { noteId },
  })
}

function writeRecord(
  ctx: WriteContext,
  recipeId: ThingId,
  { id: recordId, op = 'upsert', expectedRevision, content }: RecordWrite,
): Promise<string> {
  const change = { recordId, op, payload: { recipeId, expectedRevision, content } }
  const write = () => writeRecipeRecord(ctx, change)
  return content.kind === 'occurrence' ? changeTimesMade(ctx, recipeId, write) : write()
}

const finishCook: typeof finishSavedRecipeCook = (ctx, cook) =>
  changeTimesMade(ctx, cook.recipeId, () => finishSavedRecipeCook(ctx, cook))

const undoFinish: typeof undoSavedRecipeFinish = (ctx, cook) =>
  changeTimesMade(ctx, cook.recipeId, () => undoSavedRecipeFinish(ctx, cook))

function operationOf(
  { newId, now: clientUpdatedAt }: WriteContext,
  recipeId: ThingId,
  { id: entityId, op = 'upsert', expectedRevision, content }: RecordWrite,
): RecipeActionPayload['operations'][number] {
  const payload = { recipeId, expectedRevision, content }
  return { opId: newId(), clientUpdatedAt, entity: 'recipe_record', entityId, op, payload }
}

function setLocal(ctx: WriteContext, key: LocalKey, value: string | null): Promise<void> {
  return writeLibraryFact(ctx.tx, recipeLocalName(ctx.userId, key), value)
}

async function replaceLocal(
  ctx: WriteContext,
  key: LocalKey,
  { expected, next }: { expected: string | null; next: string },
): Promise<void> {
  const stored = await readLibraryFact(ctx.tx, recipeLocalName(ctx.userId, key))
  if (stored === expected) await setLocal(ctx, key, next)
}
