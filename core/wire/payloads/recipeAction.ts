import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { entityExpectationSchema } from '../../things/entityExpectation'
import { filingPayloadSchema } from './notePayloads'
import { deleteOf, upsertOf } from './operation'
import {
  entityDeletePayloadSchema,
  entityPatchSchema,
  noteThingLinkPayloadSchema,
  noteThingUnlinkPayloadSchema,
} from './thingPayloads'

const revision = z.int().nonnegative()

/** Each kind of record has a shape of its own, which belongs to the recipe rules. */
const recipeRecordContent = z.looseObject({ kind: z.string().min(1) })

export const recipeRecordPayloadSchema = z.object({
  recipeId: idSchema,
  /** The revision that the writer read; 0 makes a new record. */
  expectedRevision: revision,
  content: recipeRecordContent,
})

export type RecipeRecordPayload = z.infer<typeof recipeRecordPayloadSchema>

const attributes = z.record(z.string(), z.unknown())

/** A recipe as the writer of a change saw it. */
export const recipeContextSchema = z.object({
  name: z.string(),
  nameStatus: z.string().nullable(),
  attributes,
  records: z.array(
    z.object({ id: idSchema, revision, content: recipeRecordContent, deleted: z.boolean() }),
  ),
})

export type RecipeContext = z.infer<typeof recipeContextSchema>

/** A thing that must still be as the writer saw it. */
const precondition = z.object({
  id: idSchema,
  expectedFields: entityExpectationSchema,
  expectedDeleted: z.boolean().optional(),
})

/** Changes of a recipe, its tasks and their filing that land together or not at all. */
export const recipeActionPayloadSchema = z.object({
  recipeId: idSchema,
  recipePrecondition: recipeContextSchema.optional(),
  taskPreconditions: z.array(precondition),
  groceryPreconditions: z.array(z.looseObject({ id: idSchema })).optional(),
  operations: z.array(
    z.discriminatedUnion('entity', [
      z.discriminatedUnion('op', [
        upsertOf('recipe_record', recipeRecordPayloadSchema),
        deleteOf('recipe_record', recipeRecordPayloadSchema),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('entity', entityPatchSchema),
        deleteOf('entity', entityPatchSchema.extend(entityDeletePayloadSchema.shape)),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('item_entity', noteThingLinkPayloadSchema),
        deleteOf('item_entity', noteThingUnlinkPayloadSchema),
      ]),
      z.discriminatedUnion('op', [
        upsertOf('entity_category', filingPayloadSchema),
        deleteOf('entity_category', filingPayloadSchema),
      ]),
    ]),
  ),
  /** An older recipe gets its first version; the note is the one it was saved from. */
  legacyAdoption: z.object({ noteId: idSchema }).optional(),
  /** The person's own copy of an older recipe that was prepared elsewhere meanwhile. */
  legacyCopy: z
    .object({ noteId: idSchema, originalRecipeId: idSchema, name: z.string(), attributes })
    .optional(),
})

export type RecipeActionPayload = z.infer<typeof recipeActionPayloadSchema>
