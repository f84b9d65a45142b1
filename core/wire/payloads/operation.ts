import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { timestampSchema } from '../timestamp'

const stamp = {
  opId: idSchema,
  entityId: z.string().min(1),
  clientUpdatedAt: timestampSchema,
}

/** An operation that writes a row or hands in a decision. */
export function upsertOf<const Entity extends string, Payload extends z.ZodType>(
  entity: Entity,
  payload: Payload,
) {
  return z.object({ ...stamp, entity: z.literal(entity), op: z.literal('upsert'), payload })
}

export function deleteOf<const Entity extends string, Payload extends z.ZodType>(
  entity: Entity,
  payload: Payload,
) {
  return z.object({ ...stamp, entity: z.literal(entity), op: z.literal('delete'), payload })
}

/** The payload of an operation that says everything by its entity and id. */
export const nothing = z.object({})
