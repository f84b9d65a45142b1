import { z } from 'zod'
import { idSchema } from '../../ids/recordId'

export const SHOPPING_TABLES = [
  'shopping_recipes',
  'shopping_sources',
  'shopping_lines',
  'shopping_aisles',
] as const

const row = { table: z.enum(SHOPPING_TABLES), id: idSchema }

export const shoppingWriteSchema = z.discriminatedUnion('op', [
  z.object({ ...row, op: z.literal('upsert'), fields: z.record(z.string(), z.unknown()) }),
  z.object({ ...row, op: z.literal('delete') }),
])

export type ShoppingWrite = z.infer<typeof shoppingWriteSchema>

/** One change of the shopping list, as writes of its rows in order. */
export const shoppingChangePayloadSchema = z.object({ writes: z.array(shoppingWriteSchema) })
