import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { amountSchema } from '../../recipes/records/recordContents'
import type { Table } from '../../schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '../../schema/recipeTables'
import { writableFields } from '../../schema/writableFields'
import { timestampSchema } from '../timestamp'

const shoppingWriteSchema = z.discriminatedUnion('table', [
  writesOf('shopping_recipes', shopping_recipes),
  writesOf('shopping_sources', shopping_sources),
  writesOf('shopping_lines', shopping_lines),
  writesOf('shopping_aisles', shopping_aisles),
])

export type ShoppingWrite = z.infer<typeof shoppingWriteSchema>

const seenRowSchema = z.object({
  id: idSchema,
  /** The row's `client_updated_at`. */
  changedAt: timestampSchema.nullable(),
  /** For a row of `shopping_sources`, the shopping line it belonged to. */
  lineId: idSchema.optional(),
  /** For a row of `shopping_sources`, how much the recipe needed. */
  amount: amountSchema.nullable().optional(),
  /** For a recipe, the factor its amounts were multiplied by. */
  scale: z.number().optional(),
})

export type SeenRow = z.infer<typeof seenRowSchema>

export const shoppingChangePayloadSchema = z.object({
  writes: z.array(shoppingWriteSchema),
  /**
   * The rows that the change affects, as the device knew them. From these, the server can tell what other devices have
   * changed since.
   */
  seen: z.array(seenRowSchema).optional(),
})

export type ShoppingChange = z.infer<typeof shoppingChangePayloadSchema>

function writesOf<const Name extends string, T extends Table>(name: Name, table: T) {
  const row = { table: z.literal(name), id: idSchema }
  const fields = z.object(writableFields(table)).partial()
  return z.discriminatedUnion('op', [
    z.object({ ...row, op: z.literal('upsert'), fields }),
    z.object({ ...row, op: z.literal('delete') }),
  ])
}
