// Nothing uses this yet.

import { z } from 'zod'
import { noteIdSchema } from '../ids/recordId'
import { positionQuery } from './position'

export const NEAR_DEFAULT_RADIUS_METERS = 50_000
export const NEAR_MAX_RADIUS_METERS = 500_000
export const NEAR_DEFAULT_LIMIT = 8
export const NEAR_MAX_LIMIT = 100

export const nearQuerySchema = z.object({
  ...positionQuery,
  radius: z.coerce
    .number()
    .positive()
    .max(NEAR_MAX_RADIUS_METERS)
    .default(NEAR_DEFAULT_RADIUS_METERS),
  limit: z.coerce.number().int().min(1).max(NEAR_MAX_LIMIT).default(NEAR_DEFAULT_LIMIT),
})

const nearNoteSchema = z.object({
  /** The note, with all columns of its row. */
  item: z.looseObject({ id: noteIdSchema }),
  distanceMeters: z.number(),
})

export const nearResponseSchema = z.object({ items: z.array(nearNoteSchema) })
