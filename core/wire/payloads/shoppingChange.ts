import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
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

/** A row as the person had it before them. */
const seenRowSchema = z.object({
  id: idSchema,
  /** As its `client_updated_at` was. */
  changedAt: timestampSchema.nullable(),
  /** Of a source: the line that it stood on. */
  lineId: idSchema.optional(),
})

export type SeenRow = z.infer<typeof seenRowSchema>

/** One change of the shopping list, as writes of its rows in order. */
export const shoppingChangePayloadSchema = z.object({
  writes: z.array(shoppingWriteSchema),
  /**
   * The rows that the change is about, with the sources of its lines and recipes. What another device
   * added or changed meanwhile was never meant to be bought, cleared or taken off.
   */
  seen: z.array(seenRowSchema).optional(),
})

function writesOf<const Name extends string, T extends Table>(name: Name, table: T) {
  const row = { table: z.literal(name), id: idSchema }
  const fields = z.object(writableFields(table)).partial()
  return z.discriminatedUnion('op', [
    z.object({ ...row, op: z.literal('upsert'), fields }),
    z.object({ ...row, op: z.literal('delete') }),
  ])
}
