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
 * The fields of a thing that changed; none at all brings a deleted thing back. With
 * `expectedFields` the change counts only if the thing still is as the writer saw it.
 */
export const thingPatchSchema = z
  .object({
    ...writableFields(things),
    /** The name before the earliest rename that had not been sent. */
    replacesName: z.string(),
    /** What `overridden` was before the change. */
    replacesOverridden: z.array(z.string()),
    /** Only on a date that gets a row: the times of its series as the device knew them. */
    seriesTimes: eventTimesSchema,
    expectedFields: thingExpectationSchema,
    /** Of a recipe: the operation with the time made that this counts. It counts only with that. */
    countsOpId: idSchema,
  })
  .partial()

export type ThingPatch = z.infer<typeof thingPatchSchema>

/** `withLine` takes a task's checklist line out of its note as well. */
export const thingDeletePayloadSchema = z.object({ withLine: z.literal(true).optional() })

export const thingKindPayloadSchema = z.object({ from: thingKindSchema, to: thingKindSchema })

export const thingFilingPayloadSchema = z
  .object({
    ...writableFields(thingFilings),
    /** The thing leaves whatever other fendles it is on, also those that the device doesn't know of. */
    onlyHere: z.literal(true),
  })
  .partial()
  .required({ categoryId: true })

/** Links a note with a thing; the anchor says which words of the note the thing stands for. */
export const noteThingLinkPayloadSchema = z
  .object({
    ...writableFields(thingLinks),
    /** An undo: whoever made the link keeps it. */
    isBack: z.literal(true),
  })
  .partial()
  .required({ entityId: true })

export const noteThingUnlinkPayloadSchema = noteThingLinkPayloadSchema.pick({ entityId: true })
