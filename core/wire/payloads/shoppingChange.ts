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

export const shoppingWriteSchema = z.discriminatedUnion('table', [
  writesOf('shopping_recipes', shopping_recipes),
  writesOf('shopping_sources', shopping_sources),
  writesOf('shopping_lines', shopping_lines),
  writesOf('shopping_aisles', shopping_aisles),
])

export type ShoppingWrite = z.infer<typeof shoppingWriteSchema>

/** One change of the shopping list, as writes of its rows in order. */
export const shoppingChangePayloadSchema = z.object({ writes: z.array(shoppingWriteSchema) })

function writesOf<const Name extends string, T extends Table>(name: Name, table: T) {
  const row = { table: z.literal(name), id: idSchema }
  const fields = z.object(writableFields(table)).partial()
  return z.discriminatedUnion('op', [
    z.object({ ...row, op: z.literal('upsert'), fields }),
    z.object({ ...row, op: z.literal('delete') }),
  ])
}
