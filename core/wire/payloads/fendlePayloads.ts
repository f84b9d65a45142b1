import { z } from 'zod'
import { ACCOUNT_LAYOUT_NAME_MAX } from '../../ids/limits'
import { idSchema } from '../../ids/recordId'
import { timestampSchema } from '../timestamp'

/** The fields of a fendle that changed. */
export const fendlePatchSchema = z
  .object({
    name: z.string(),
    parentId: idSchema.nullable(),
    description: z.string().nullable(),
    color: z.string().nullable(),
    /** Leaves a colour alone that the fendle got meanwhile. */
    onlyIfNoColor: z.literal(true),
    icon: z.string().nullable(),
    sortOrder: z.number(),
    pinnedAt: timestampSchema.nullable(),
  })
  .partial()

export function isAccountLayoutName(name: string): boolean {
  return /^[a-z][a-z0-9_]*$/.test(name) && name.length <= ACCOUNT_LAYOUT_NAME_MAX
}

/** An arrangement that follows the person from device to device. */
export const accountLayoutPayloadSchema = z.object({
  name: z.string().refine(isAccountLayoutName, 'This is no layout name.'),
  value: z.record(z.string(), z.unknown()),
})
