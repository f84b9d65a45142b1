import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../../ids/recordId'
import { recipe_records } from '../../schema/recipeTables'
import { writableFields } from '../../schema/writableFields'
import { deleteOf, upsertOf } from './operation'
import { shoppingChangePayloadSchema } from './shoppingChange'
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

const recipeRecordPayloadSchema = z.object({
  ...recordFields,
  /** The revision that the change is based on. 0 creates a new record. */
  expectedRevision: revision,
})

export type RecipeRecordPayload = z.infer<typeof recipeRecordPayloadSchema>

/** The values of the changed fields before the change, as the device had them. Null for a new record. */
const seenRecordSchema = z
  .object({ fields: z.record(z.string(), z.unknown()), deleted: z.boolean() })
  .nullable()

export type SeenRecord = z.infer<typeof seenRecordSchema>

/** Older apps don't send `seen`. */
export const recipeRecordChangePayloadSchema = recipeRecordPayloadSchema.extend({
  seen: seenRecordSchema.optional(),
})

export type RecipeRecordChangePayload = z.infer<typeof recipeRecordChangePayloadSchema>

const attributes = z.record(z.string(), z.unknown())

/** The recipe as the device had it when the change was made. */
export const recipeContextSchema = z.object({
  name: z.string(),
  nameStatus: z.string().nullable(),
  attributes,
  records: z.array(
    z.object({ id: idSchema, revision, content: recordFields.content, deleted: z.boolean() }),
  ),
})

export type RecipeContext = z.infer<typeof recipeContextSchema>

const precondition = z.object({
  id: thingIdSchema,
  expectedFields: thingExpectationSchema,
  expectedDeleted: z.boolean().optional(),
})

/** If one of the operations is refused, none is applied. */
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
  /**
   * How the change affects the shopping list, as far as the device knows it. Older apps send this as a separate
   * operation.
   */
  shopping: shoppingChangePayloadSchema.optional(),
  /** Set when adding the first version of a recipe that was saved before recipes had versions. */
  legacyAdoption: z.object({ noteId: noteIdSchema }).optional(),
})

export type RecipeActionPayload = z.infer<typeof recipeActionPayloadSchema>
