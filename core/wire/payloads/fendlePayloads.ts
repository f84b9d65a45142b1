import { z } from 'zod'
import { fendleIdSchema } from '../../ids/recordId'
import { account_layouts, fendles, smart_fendles } from '../../schema/fendleTables'
import { writableFields } from '../../schema/writableFields'

export const fendlePatchSchema = z
  .object({
    ...writableFields(fendles),
    /** Don't overwrite a colour that the fendle got in the meantime. */
    onlyIfNoColor: z.literal(true),
    /** Only change the fendle if this is still its parent. */
    onlyIfIn: fendleIdSchema,
  })
  .partial()

/** Always sent as a whole. */
export const smartFendlePayloadSchema = z.object(writableFields(smart_fendles))

/** An arrangement, such as the order of the Home page, that is the same on all of a person's devices. */
export const accountLayoutPayloadSchema = z.object(writableFields(account_layouts))
