import { z } from 'zod'
import { fendleIdSchema } from '../../ids/recordId'
import { account_layouts, fendles, smart_fendles } from '../../schema/fendleTables'
import { writableFields } from '../../schema/writableFields'

/** The fields of a fendle that changed. */
export const fendlePatchSchema = z
  .object({
    ...writableFields(fendles),
    /** Leaves a colour alone that the fendle got meanwhile. */
    onlyIfNoColor: z.literal(true),
    /** Leaves a fendle alone that was moved out of this one meanwhile. */
    onlyIfIn: fendleIdSchema,
  })
  .partial()

/** Sent whole. */
export const smartFendlePayloadSchema = z.object(writableFields(smart_fendles))

/** An arrangement that follows the person from device to device. */
export const accountLayoutPayloadSchema = z.object(writableFields(account_layouts))
