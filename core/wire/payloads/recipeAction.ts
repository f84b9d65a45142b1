import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../../ids/recordId'
import { recipe_records } from '../../schema/recipeTables'
import { writableFields } from '../../schema/writableFields'
import { deleteOf, upsertOf } from './operation'
import { thingExpectationSchema } from './thingExpectation'
import {
  noteThingLinkPayloadSchema,
  noteThingUnlinkPayloadSchema,
  thingDeletePayloadSchema,
  thingFilingPayloadSchema,
  thingPatchSchema,
} from './thingPayloads'

const revision = z.int().nonnegative()

const recordFields = writableFields(recipe_records)

export const recipeRecordPayloadSchema = z.object({
  ...recordFields,
  /** The revision that the writer read; 0 makes a new record. */
  expectedRevision: revision,
})

export type RecipeRecordPayload = z.infer<typeof recipeRecordPayloadSchema>

/** A record as the writer of a change saw it, in the fields that the change touches; null for a new one. */
const seenRecordSchema = z
  .object({ fields: z.record(z.string(), z.unknown()), deleted: z.boolean() })
  .nullable()

export type SeenRecord = z.infer<typeof seenRecordSchema>

/** A record that changes by itself. Older apps name its revision alone. */
export const recipeRecordChangePayloadSchema = recipeRecordPayloadSchema.extend({
  seen: seenRecordSchema.optional(),
})

export type RecipeRecordChangePayload = z.infer<typeof recipeRecordChangePayloadSchema>

const attributes = z.record(z.string(), z.unknown())

/** A recipe as the writer of a change saw it. */
export const recipeContextSchema = z.object({
  name: z.string(),
  nameStatus: z.string().nullable(),
  attributes,
  records: z.array(
    z.object({ id: idSchema, revision, content: recordFields.content, deleted: z.boolean() }),
  ),
})

export type RecipeContext = z.infer<typeof recipeContextSchema>

/** A thing that must still be as the writer saw it. */
const precondition = z.object({
  id: thingIdSchema,
  expectedFields: thingExpectationSchema,
  expectedDeleted: z.boolean().optional(),
})

/** Changes of a recipe, its tasks and their filing that land together or not at all. */
export const recipeActionPayloadSchema = z.object({
  recipeId: thingIdSchema,
  recipePrecondition: recipeContextSchema.optional(),
  taskPreconditions: z.array(precondition),
  groceryPreconditions: z.array(z.looseObject({ id: thingIdSchema })).optional(),
  operations: z.array(
    z.discriminatedUnion('entity', [
      z.discriminatedUnion('op', [
        upsertOf('recipe_record', recipeRecordPayloadSchema),
        deleteOf('recipe_record', recipeRecordPayloadSchema),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('entity', thingPatchSchema),
        deleteOf('entity', thingPatchSchema.extend(thingDeletePayloadSchema.shape)),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('item_entity', noteThingLinkPayloadSchema),
        deleteOf('item_entity', noteThingUnlinkPayloadSchema),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('entity_category', thingFilingPayloadSchema),
        deleteOf('entity_category', thingFilingPayloadSchema),
      ]),
    ]),
  ),
  /** An older recipe gets its first version; the note is the one it was saved from. */
  legacyAdoption: z.object({ noteId: noteIdSchema }).optional(),
})

export type RecipeActionPayload = z.infer<typeof recipeActionPayloadSchema>
