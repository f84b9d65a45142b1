import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { type RowReference, rowsTouchedByOp } from '../rowsTouchedByOp'

const rowSchema = z.record(z.string(), z.union([z.string(), z.number(), z.null()])).nullable()

const snapshotSchema = z.object({
  rows: z.array(
    z.object({
      ref: z.object({ table: z.string(), id: z.string() }),
      before: rowSchema,
      after: rowSchema,
    }),
  ),
})

/** The rows that a recipe action changed, stored until the server has answered. */
export type RecipeActionSnapshot = z.infer<typeof snapshotSchema>

type StoredRecord = z.infer<typeof rowSchema>

const RECIPE_SNAPSHOT_PREFIX = 'recipe-action:'

/** Call this before the action is applied. */
export async function snapshotRecipeAction(tx: LibraryReader, { operations }: RecipeActionPayload) {
  const refs = new Map(
    operations.flatMap(rowsTouchedByOp).map((ref) => [`${ref.table} ${ref.id}`, ref]),
  )
  return Promise.all(
    [...refs.values()].map(async (ref) => ({ ref, before: await readStoredRow(tx, ref) })),
  )
}

/** Call this in the transaction that applies and queues the action. */
export async function saveRecipeActionSnapshot(
  tx: LibraryTransaction,
  opId: string,
  rows: Awaited<ReturnType<typeof snapshotRecipeAction>>,
): Promise<void> {
  const changed = await Promise.all(
    rows.map(async (row) => ({ ...row, after: await readStoredRow(tx, row.ref) })),
  )
  const snapshot: RecipeActionSnapshot = { rows: changed }
  await writeLibraryFact(tx, RECIPE_SNAPSHOT_PREFIX + opId, JSON.stringify(snapshot))
}

export async function readRecipeActionSnapshot(
  tx: LibraryReader,
  opId: string,
): Promise<RecipeActionSnapshot | null> {
  const value = await readLibraryFact(tx, RECIPE_SNAPSHOT_PREFIX + opId)
  return snapshotSchema.safeParse(parsedJson(value)).data ?? null
}

export function clearRecipeActionSnapshot(tx: LibraryTransaction, opId: string): Promise<void> {
  return writeLibraryFact(tx, RECIPE_SNAPSHOT_PREFIX + opId, null)
}

export function readStoredRow(
  tx: LibraryReader,
  { table, id }: RowReference,
): Promise<StoredRecord> {
  return tx.get(Sql`SELECT * FROM ${quoteIdent(table)} WHERE id = ?`, [id])
}
