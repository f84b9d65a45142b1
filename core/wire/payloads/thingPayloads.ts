import { z } from 'zod'
import { eventTimesSchema } from '../../events/eventTimes'
import { idSchema } from '../../ids/recordId'
import { thingFilings } from '../../schema/fendleTables'
import { thingLinks } from '../../schema/noteTables'
import { things } from '../../schema/things'
import { writableFields } from '../../schema/writableFields'
import { thingKindSchema } from '../../things/thingKinds'
import { thingExpectationSchema } from './thingExpectation'

/**
 * An empty patch restores a deleted thing. With `expectedFields`, the server refuses the change if it conflicts with a
 * change from another device.
 */
export const thingPatchSchema = z
  .object({
    ...writableFields(things),
    /** The name before this change. Used to merge `name` with a new name from another device. */
    replacesName: z.string(),
    /** Likewise, `overridden` before this change. */
    replacesOverridden: z.array(z.string()),
    /** Set when an occurrence gets its own row: the times of its series, as known to the device. */
    seriesTimes: eventTimesSchema,
    expectedFields: thingExpectationSchema,
    /**
     * The operation that saved or deleted a record of when a recipe was made. If that operation
     * wasn't applied, the server ignores the new `madeCount` too.
     */
    countsOpId: idSchema,
  })
  .partial()

export type ThingPatch = z.infer<typeof thingPatchSchema>

/** `withLine` also deletes the task's checklist line from its note. */
export const thingDeletePayloadSchema = z.object({ withLine: z.literal(true).optional() })

export const thingKindPayloadSchema = z.object({ from: thingKindSchema, to: thingKindSchema })

export const thingFilingPayloadSchema = z
  .object({
    ...writableFields(thingFilings),
    /** Removes the thing from all other fendles, including those the device doesn't know about. */
    onlyHere: z.literal(true),
  })
  .partial()
  .required({ categoryId: true })

export const noteThingLinkPayloadSchema = z
  .object({
    ...writableFields(thingLinks),
    /** The link is restored by an undo, so its original author is kept. */
    isBack: z.literal(true),
  })
  .partial()
  .required({ entityId: true })

export const noteThingUnlinkPayloadSchema = noteThingLinkPayloadSchema.pick({ entityId: true })
