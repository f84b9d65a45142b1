import type { ThingId } from '@fendles/core/ids/recordId'
import { recipeRecordContentSchema } from '@fendles/core/recipes/records/recordContents'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import {
  type RecipeActionPayload,
  recipeActionPayloadSchema,
} from '@fendles/core/wire/payloads/recipeAction'
import type { LibraryReader } from '../../database/port'
import { makeRead, type Read } from '../../reads/makeRead'
import { payloadFieldSql } from '../../schema/refusedNote'

/** `action` is null if this version of the app can't read the change. */
type RefusedRecipeChange = { opId: string; action: RecipeActionPayload | null }

type RefusedRecipeRow = {
  opId: string
  entity: 'recipe_record' | 'recipe_action'
  entityId: string
  op: 'upsert' | 'delete'
  payload: string
  madeAt: string
}

export function refusedRecipeChangesRead(recipeId: ThingId): Read<RefusedRecipeRow> {
  return makeRead(
    // Ids of operations sort by time.
    Sql`SELECT op_id AS opId, entity, entity_id AS entityId, op, payload,
      ifnull(client_updated_at, refused_at) AS madeAt
    FROM refused_writes r
    WHERE entity IN ('recipe_record', 'recipe_action') AND ${payloadFieldSql(Sql`r`, 'recipeId')} = ?
    ORDER BY op_id`,
    [recipeId],
  )
}

export async function readRefusedRecipeChanges(
  db: LibraryReader,
  recipeId: ThingId,
): Promise<RefusedRecipeChange[]> {
  const { sql, params } = refusedRecipeChangesRead(recipeId)
  return (await db.getAll<RefusedRecipeRow>(sql, params)).map(refusedRecipeChange)
}

/** A change to a single record becomes an action with one operation. */
export function refusedRecipeChange(row: RefusedRecipeRow): RefusedRecipeChange {
  const { opId, entity, entityId, op, madeAt: clientUpdatedAt } = row
  const payload = parsedJson(row.payload)
  const action =
    entity === 'recipe_action'
      ? payload
      : {
          recipeId: (payload as { recipeId?: unknown } | null)?.recipeId,
          taskPreconditions: [],
          operations: [{ opId, clientUpdatedAt, entity, entityId, op, payload }],
        }
  const { data = null } = recipeActionPayloadSchema.safeParse(action)
  return { opId, action: data?.operations.every(isReadable) ? data : null }
}

function isReadable(part: RecipeActionPayload['operations'][number]): boolean {
  if (part.entity !== 'recipe_record') return true
  return recipeRecordContentSchema.safeParse(part.payload.content).success
}
