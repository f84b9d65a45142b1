import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { entityExpectationSchema } from '../../things/entityExpectation'
import { entityKindSchema } from '../../things/thingKinds'
import { timestampSchema } from '../timestamp'

const text = z.string().nullable()
const time = timestampSchema.nullable()
const record = z.record(z.string(), z.unknown())

/**
 * The fields of a thing that changed; none at all brings a deleted thing back. With
 * `expectedFields` the change counts only if the thing still is as the writer saw it.
 */
export const entityPatchSchema = z
  .object({
    name: z.string(),
    /** The name before the earliest rename that had not been sent. */
    replacesName: z.string(),
    kind: entityKindSchema,
    origin: z.enum(['person', 'found', 'imported']).nullable(),
    state: text,
    /** A day or a moment. */
    stateAt: text,
    attributes: record,
    attributeMeta: record,

    parentEntityId: idSchema.nullable(),
    convertedFromId: idSchema.nullable(),
    sortKey: text,
    listSortKey: text,
    dueOn: text,
    dueTime: text,
    dueZone: text,
    dueAt: time,
    dueAllDay: z.boolean(),
    scheduledFor: time,
    suggestAfter: text,
    recurrence: text,
    remind: text,

    googlePlaceId: text,
    formattedAddress: text,
    lat: z.number().nullable(),
    lng: z.number().nullable(),

    startsAt: time,
    endsAt: time,
    allDay: z.boolean(),
    timezone: text,
    venueEntityId: idSchema.nullable(),
    repeatRule: text,
    occurrenceOf: idSchema.nullable(),
    occurrenceStart: text,
    overridden: z.array(z.string()),
    hiddenInFendles: z.boolean(),

    expectedFields: entityExpectationSchema,
  })
  .partial()

/** `withLine` takes a task's checklist line out of its note as well. */
export const entityDeletePayloadSchema = z.object({ withLine: z.literal(true).optional() })

export const entityKindPayloadSchema = z.object({ from: entityKindSchema, to: entityKindSchema })

/** Links a note with a thing; the anchor says which words of the note the thing stands for. */
export const noteThingLinkPayloadSchema = z.object({
  entityId: idSchema,
  anchorStart: z.int().nonnegative().nullable().optional(),
  anchorEnd: z.int().nonnegative().nullable().optional(),
  anchorHash: text.optional(),
  anchorText: text.optional(),
  lineChar: text.optional(),
})

export const noteThingUnlinkPayloadSchema = noteThingLinkPayloadSchema.pick({ entityId: true })
