import { z } from 'zod'
import { fendleIdSchema } from '../../ids/recordId'
import { account_layouts, fendles, smart_fendles } from '../../schema/fendleTables'
import { writableFields } from '../../schema/writableFields'

export const fendlePatchSchema = z
  .object({
    ...writableFields(fendles),
    /** Only change the fendle if it has no colour yet. */
    onlyIfNoColor: z.literal(true),
    /** Only change the fendle if this is still its parent. */
    onlyIfIn: fendleIdSchema,
  })
  .partial()

/** Not a patch: always contains all fields. */
export const smartFendlePayloadSchema = z.object(writableFields(smart_fendles))

/** An arrangement, such as the order of the Home page, that is the same on all of a person's devices. */
export const accountLayoutPayloadSchema = z.object(writableFields(account_layouts))
