import type { SqlRow } from '@fendles/client/database/port'
import type { TestLibrary } from '@fendles/client/database/testLibrary'
import { readOnce } from '@fendles/client/reads/makeRead'
import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import { tryAgain } from '@fendles/client/recipes/review/answerRefused'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { createUploader } from '@fendles/client/upload/createUploader'
import { readRecipeContext, readRecipeRecords } from '@fendles/client/writes/recipes/recipeRecords'
import { recipeOrder, settleRecipeChange } from '@fendles/client/writes/recipes/recipeUpload'
import { writeRecipeAction } from '@fendles/client/writes/recipes/writeRecipeAction'
import { writeRecipeRecord } from '@fendles/client/writes/recipes/writeRecipeRecord'
import { runWrite, type Write, type WriteContext } from '@fendles/client/writes/runWrite'
import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { recipeOfRecords } from '@fendles/core/recipes/reader/loadRecipe'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import type { IngredientLine, RecipeRecord } from '@fendles/core/recipes/records/recordContents'
import { testChange } from '@fendles/core/recipes/records/testRecords'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import type { Table } from '@fendles/core/schema/defineTable'
import { insertSql } from '@fendles/core/schema/insertSql'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { planAddRecipe } from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from '@fendles/core/shopping/recipeToBuy'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { mortalDatabase } from './testMortalDevice'

type Server = {
  answer(op: OutboxOp): PushResult
  /** The recipe's records and the shopping list. */
  rows(): (readonly [Table, SqlRow[]])[]
}

class AppEndedError extends Error {}

export type RecipeDevice = ReturnType<typeof openRecipeDevice>

/** A device on which a person corrects a recipe. The app can end at any step. */
export function openRecipeDevice(
  db: TestLibrary,
  server: Server,
  { recipeId, userId }: { recipeId: ThingId; userId: AccountId },
) {
  let stepsLeft = Number.POSITIVE_INFINITY
  function step(): void {
    stepsLeft -= 1
    if (stepsLeft <= 0) throw new AppEndedError('The app has ended.')
  }
  const mortal = mortalDatabase(db, step)
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(mortal, change, args, { userId })

  async function exchange(): Promise<{ kind: 'updated' }> {
    async function push(ops: OutboxOp[]) {
      const answers = ops.map((op) => server.answer(op))
      step() // The answer can get lost.
      return answers
    }
    const rules = { holdRules: [recipeOrder], settleSteps: [settleRecipeChange] }
    await createUploader({ db: mortal, api: { push }, ...rules }).uploadMain()
    await write((ctx) => ctx.bulk(() => replaceRecords(ctx, server)))
    return { kind: 'updated' }
  }

  return {
    records: () => readRecipeRecords(db, userId, recipeId),
    refused: () => db.getAll(Sql`SELECT payload FROM refused_writes WHERE entity LIKE 'recipe_%'`),
    /** Corrects a line. Null undoes an earlier correction. Returns false if there was nothing to correct. */
    correct: (line: string, value: IngredientLine | null) =>
      write(correctLine, { recipeId, line, value }),
    /** Puts the recipe on the shopping list. */
    buy: () => write(listRecipe, recipeId),
    shoppingList: async () => shoppingListOf(await readOnce(db, shoppingListRead())),
    /** Changes or creates a cooking session, a timer or a "made it" entry. */
    change: (recordId: string, fields: Record<string, unknown>) =>
      write(changeRecord, { recipeId, recordId, fields }),
    exchange,
    tryAgain: () => tryAgain({ client: { write }, recipeId, sync: exchange }),
    /** Returns false if the action failed, because the rules refused it or the app ended. */
    async attempt(action: () => Promise<unknown>, endsAfter = Number.POSITIVE_INFINITY) {
      stepsLeft = endsAfter
      try {
        return await action()
      } catch (error) {
        if (error instanceof AppEndedError || error instanceof RecipeRuleError) return false
        throw error
      } finally {
        stepsLeft = Number.POSITIVE_INFINITY
      }
    },
  }
}

export function shownRecipe(records: readonly RecipeRecord[]) {
  const [selection] = liveRecordsOf(records, 'selection')
  const versions = liveRecordsOf(records, 'source_revision')
  const version = versions.find(({ id }) => id === selection?.content.sourceRevisionId)
  if (!version) throw new Error('The recipe has no selected version.')
  // Oldest first, because `composeRecipe` applies them in this order.
  const changes = liveRecordsOf(records, 'personal_change')
    .filter(({ content }) => content.sourceRevisionId === version.id)
    .toReversed()
  return {
    version,
    changes,
    recipe: composeRecipe(
      version.content,
      changes.map(({ content }) => content),
    ),
  }
}

async function listRecipe(ctx: WriteContext, recipeId: ThingId): Promise<void> {
  const context = await readRecipeContext(ctx.tx, ctx.userId, recipeId)
  const records = await readRecipeRecords(ctx.tx, ctx.userId, recipeId)
  const loaded = context && recipeOfRecords({ recipeId, context, records })
  if (!loaded || !isShown(loaded)) return
  const recipe = recipeToBuy(loaded)
  const ingredientIds = new Set(recipe.ingredients.map(({ id }) => id))
  await changeShoppingList(ctx, (list) =>
    planAddRecipe({ recipe, servings: 4, scale: 1, ingredientIds }, list),
  )
}

async function changeRecord(
  ctx: WriteContext,
  change: { recipeId: ThingId; recordId: string; fields: Record<string, unknown> },
): Promise<void> {
  const { recipeId, recordId, fields } = change
  const records = await readRecipeRecords(ctx.tx, ctx.userId, recipeId)
  const before = records.find(({ id }) => id === recordId)
  const content = { kind: '', ...before?.content, ...fields }
  const payload = { recipeId, expectedRevision: before?.revision ?? 0, content }
  await writeRecipeRecord(ctx, { recordId, op: 'upsert', payload })
}

async function correctLine(
  ctx: WriteContext,
  { recipeId, line, value }: { recipeId: ThingId; line: string; value: IngredientLine | null },
): Promise<boolean> {
  const records = await readRecipeRecords(ctx.tx, ctx.userId, recipeId)
  const { version, changes, recipe } = shownRecipe(records)
  if (!recipe.ingredients.some(({ id }) => id === line)) return false
  const earlier = changes.findLast(({ content }) => {
    return 'id' in content.target && content.target.id === line
  })
  const content = value
    ? testChange({ type: 'ingredient', id: line, value }, version.id)
    : earlier?.content
  if (!content) return false
  const payload = { recipeId, expectedRevision: earlier?.revision ?? 0, content }
  const stamp = { opId: ctx.newId(), clientUpdatedAt: ctx.now }
  const part = { ...stamp, entity: 'recipe_record', entityId: earlier?.id ?? ctx.newId() } as const
  await writeRecipeAction(ctx, {
    recipeId,
    recipePrecondition: (await readRecipeContext(ctx.tx, ctx.userId, recipeId)) ?? undefined,
    taskPreconditions: [],
    operations: [{ ...part, op: value ? 'upsert' : 'delete', payload }],
  })
  return true
}

/** Like the sync engine, replaces the local rows only if no local changes are waiting to be sent. */
async function replaceRecords({ tx }: WriteContext, server: Server) {
  const [waiting] = await tx.getAll(Sql`SELECT 1 FROM ${MAIN_QUEUE_SQL}`)
  if (waiting) return
  for (const [{ name }, rows] of server.rows()) {
    await tx.execute(Sql`DELETE FROM ${quoteIdent(name)}`)
    for (const row of rows) {
      await tx.execute(insertSql(name, Object.keys(row)), Object.values(row))
    }
  }
}
