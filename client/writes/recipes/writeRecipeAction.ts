import {
  recipeActionProblem,
  taskOfRecord,
} from '@fendles/core/recipes/changes/recipeActionProblem'
import { refuseIf } from '@fendles/core/recipes/changes/recipeProblem'
import {
  type RecipeTaskOp,
  recipeTaskProblem,
} from '@fendles/core/recipes/changes/recipeTaskProblem'
import { recipeContextAllowsChange } from '@fendles/core/recipes/records/recipeContext'
import { RecipeChangedError } from '@fendles/core/recipes/records/recipeRuleError'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import type { ShoppingChange } from '@fendles/core/wire/payloads/shoppingChange'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'
import { changeListedRecipe } from './changeListedRecipe'
import { saveRecipeActionSnapshot, snapshotRecipeAction } from './recipeActionSnapshot'
import { readRecipeContext } from './recipeRecords'
import { applyRecipeRecord, expectNothingToReview } from './writeRecipeRecord'

type Part = RecipeActionPayload['operations'][number]

/**
 * Changes a recipe together with its tasks, their notes and fendles, and the shopping list. The server accepts all of it
 * or nothing.
 */
export async function writeRecipeAction(
  ctx: WriteContext,
  action: RecipeActionPayload,
): Promise<string> {
  const { recipeId, operations, recipePrecondition: expected } = action
  await expectNothingToReview(ctx.tx, recipeId)
  if (expected) {
    const current = await readRecipeContext(ctx.tx, ctx.userId, recipeId)
    if (!current || !recipeContextAllowsChange(action, expected, current)) {
      throw new RecipeChangedError('This recipe changed. Open it again before saving.')
    }
  }
  const tasks = await readThings(ctx.tx, taskIdsOf(action))
  refuseIf(recipeActionProblem(action, (id) => tasks.get(id)))

  const before = await snapshotRecipeAction(ctx.tx, action)
  const apply = async () => {
    for (const op of operations) await applyPart(ctx, op, action)
  }
  let shopping: ShoppingChange | undefined
  // The first version of an older recipe has the same ingredients as before, so the shopping list stays the same.
  if (action.legacyAdoption) await apply()
  else shopping = await changeListedRecipe(ctx, recipeId, apply)
  const payload = { ...action, shopping }
  const op = { entity: 'recipe_action', entityId: recipeId, op: 'upsert', payload } as const
  const { opId } = await ctx.queue(op)
  await saveRecipeActionSnapshot(ctx.tx, opId, before)
  return opId
}

async function applyPart(ctx: WriteContext, op: Part, action: RecipeActionPayload): Promise<void> {
  const { entityId: id } = op
  switch (op.entity) {
    case 'recipe_record': {
      const allowLegacyRevision = !!action.legacyAdoption
      await applyRecipeRecord(ctx, { ...op, recordId: id }, { allowLegacyRevision })
      return
    }
    case 'entity':
      return writeTask(ctx, op, action)
    case 'item_entity': {
      const ids = { item_id: op.entityId, entity_id: op.payload.entityId }
      const link = { id: pairId(id, ids.entity_id), ...ids, created_by: 'user' }
      return ctx.upsert(thingLinks, { ...link, ...timesOf(ctx, op), created_at: ctx.now })
    }
    case 'entity_category': {
      const ids = { entity_id: op.entityId, category_id: op.payload.categoryId }
      const filing = { id: pairId(id, ids.category_id), ...ids, assigned_by: 'user' }
      return ctx.upsert(thingFilings, { ...filing, ...timesOf(ctx, op), created_at: ctx.now })
    }
  }
}

async function writeTask(
  ctx: WriteContext,
  op: RecipeTaskOp,
  action: RecipeActionPayload,
): Promise<void> {
  const stored = (await readThings(ctx.tx, [op.entityId])).get(op.entityId)
  refuseIf(recipeTaskProblem(op, action, stored ?? null))
  if (!stored) return insertTaskRow(ctx, op)
  const { kind: _, ...fields } = op.payload
  await ctx.update(things, stored.id, {
    ...columnsOf(things, fields),
    state_change_id: fields.state === undefined ? undefined : op.opId,
    ...timesOf(ctx, op),
  })
}

function insertTaskRow(ctx: WriteContext, { entityId: id, payload }: RecipeTaskOp): Promise<void> {
  const { name = '' } = payload
  return ctx.insert(things, {
    ...columnsOf(things, payload),
    id,
    name,
    kind: 'task',
    normalized_name: uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    created_at: ctx.now,
    updated_at: ctx.now,
  })
}

function timesOf({ now }: WriteContext, { op }: { op: 'upsert' | 'delete' }) {
  return { updated_at: now, deleted_at: op === 'delete' ? now : null }
}

function taskIdsOf({ operations, taskPreconditions }: RecipeActionPayload): string[] {
  const ofRecords = operations.flatMap((op) =>
    op.entity === 'recipe_record' ? (taskOfRecord(op) ?? []) : [],
  )
  return [...ofRecords, ...taskPreconditions.map(({ id }) => id)]
}

export async function readThings(
  tx: LibraryReader,
  ids: string[],
): Promise<Map<string, StoredRow<typeof things>>> {
  const rows = await tx.getAll<StoredRow<typeof things>>(
    Sql`SELECT * FROM entities WHERE id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ids)],
  )
  return new Map(rows.map((row) => [row.id, row]))
}
