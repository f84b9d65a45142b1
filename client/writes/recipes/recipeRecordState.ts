import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import {
  type RecipeActionPayload,
  type RecipeRecordPayload,
  recipeActionPayloadSchema,
  recipeRecordPayloadSchema,
} from '@fendles/core/wire/payloads/recipeAction'
import { requireLibraryAccount } from '../../database/accountStamp'
import type { LibraryDatabase, LibraryReader } from '../../database/port'
import type { RefusalReason } from '../../schema/deviceTables'
import { OPS_TABLE } from '../../schema/syncStatements'
import { payloadFieldSql } from '../../schema/unsentNote'
import { type RecipeActionSnapshot, readRecipeActionSnapshot } from './recipeActionSnapshot'
import { type RecipeRecord, readRecipeRecords } from './recipeRecords'
import { type HeldChange, readReviewHeld } from './reviewHeld'

/** A change of a recipe that the server refused. */
type Refused<Payload = string> = {
  opId: string
  entityId: string
  op: 'upsert' | 'delete'
  payload: Payload
  reason: RefusalReason
  code: string | null
  message: string | null
  refusedAt: string
}

type RecipeRecordState = {
  /** Without those that a refused change is about. */
  records: (RecipeRecord & { status: 'saved' | 'pending' | 'failed'; error: string | null })[]
  /** Refused changes of single records, in the order in which the person made them. */
  conflicts: Refused<RecipeRecordPayload>[]
  /** Refused actions, with the rows that each had changed. */
  groupConflicts: (Refused<RecipeActionPayload> & { recovery: RecipeActionSnapshot | null })[]
  /** Changes that can't be sent before the refused ones were reviewed. */
  heldActions: HeldChange[]
  /** Refused changes that the person has begun to review and not yet decided about. */
  reviewHeld: HeldChange[]
}

/** Where the records of a recipe stand: saved, on their way, or waiting for the person. */
export function readRecipeRecordState(
  db: LibraryDatabase,
  accountId: AccountId,
  recipeId: ThingId,
): Promise<RecipeRecordState> {
  return db.readTransaction(async (tx) => {
    await requireLibraryAccount(tx, accountId)
    const conflicts = (await readRefused(tx, 'recipe_record', recipeId)).flatMap((refused) => {
      const { data } = recipeRecordPayloadSchema.safeParse(JSON.parse(refused.payload))
      return data ? { ...refused, payload: data } : []
    })
    const groupConflicts = await Promise.all(
      (await readRefused(tx, 'recipe_action', recipeId)).map(async (refused) => ({
        ...refused,
        payload: recipeActionPayloadSchema.parse(JSON.parse(refused.payload)),
        recovery: await readRecipeActionSnapshot(tx, refused.opId),
      })),
    )
    const inConflict = new Set([
      ...conflicts.map(({ entityId }) => entityId),
      ...groupConflicts.flatMap(({ payload }) => recordsIn(payload)),
    ])
    const records = await readRecipeRecords(tx, accountId, recipeId)
    const queued = await readQueued(tx, recipeId)
    const changes = queued.map((change) => ({ ids: recordsOf(change), error: change.error }))
    return {
      records: records
        .filter(({ id }) => !inConflict.has(id))
        .map((record) => {
          const own = changes.filter(({ ids }) => ids.includes(record.id))
          return { ...record, ...statusAfter(own) }
        }),
      conflicts,
      groupConflicts,
      heldActions: conflicts.length + groupConflicts.length > 0 ? queued : [],
      reviewHeld: await readReviewHeld(tx, accountId, recipeId),
    }
  })
}

function statusAfter(changes: readonly Pick<HeldChange, 'error'>[]) {
  const error = changes.find((change) => change.error)?.error
  if (error) return { status: 'failed', error } as const
  return { status: changes.length > 0 ? 'pending' : 'saved', error: null } as const
}

function recordsOf({ entity, entityId, payload }: HeldChange): string[] {
  if (entity === 'recipe_record') return [entityId]
  return recordsIn(recipeActionPayloadSchema.parse(payload))
}

function recordsIn({ operations }: RecipeActionPayload): string[] {
  return operations.flatMap((op) => (op.entity === 'recipe_record' ? op.entityId : []))
}

/** Ids of operations sort by time: so they come as the person made them, not as they were refused. */
function readRefused(
  tx: LibraryReader,
  entity: HeldChange['entity'],
  recipeId: ThingId,
): Promise<Refused[]> {
  return tx.getAll(
    `SELECT op_id AS opId, entity_id AS entityId, op, payload, reason, code, message,
      refused_at AS refusedAt
    FROM refused_writes r WHERE entity = ? AND ${payloadFieldSql('r', 'recipeId')} = ?
    ORDER BY op_id`,
    [entity, recipeId],
  )
}

async function readQueued(tx: LibraryReader, recipeId: ThingId): Promise<HeldChange[]> {
  const queued = await tx.getAll<HeldChange & { payload: string }>(
    `SELECT data ->> '$.id' AS opId, data ->> '$.data.entity' AS entity,
      data ->> '$.data.entity_id' AS entityId, data ->> '$.data.op' AS op,
      data ->> '$.data.payload' AS payload, last_error AS error
    FROM ps_crud LEFT JOIN upload_attempts ON op_id = data ->> '$.id'
    WHERE data ->> '$.type' = '${OPS_TABLE}'
      AND data ->> '$.data.entity' IN ('recipe_record', 'recipe_action')
      AND (data ->> '$.data.payload') ->> '$.recipeId' = ?
    ORDER BY ps_crud.id`,
    [recipeId],
  )
  return queued.map((change) => ({ ...change, payload: JSON.parse(change.payload) }))
}
