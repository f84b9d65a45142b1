import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { drawingSchemaOf } from '../recipes/artwork/drawing'
import {
  type EquipmentArtId,
  type IngredientArtId,
  isEquipmentArtId,
  isIngredientArtId,
} from '../recipes/artwork/paintings'
import { foodRecordSchema, recipeSourceJobSchema } from '../recipes/records/recordContents'
import { recipeContextSchema } from './payloads/recipeAction'

// Responses describe errors in their `status`.

/** Whether a recipe comes from the linked page or file, or from the person's own text. */
const sourceOriginSchema = z.enum(['external', 'person'])

export type SourceOrigin = z.infer<typeof sourceOriginSchema>

// Reading the recipes of a note

export const readRecipesRequestSchema = z.strictObject({ requestId: idSchema })

export const readRecipesAnswerSchema = z.object({
  /** "nothing_to_read": there is nothing new, or the note contains no recipe. */
  status: z.enum(['reading', 'nothing_to_read']),
  workflowId: z.string().nullable(),
  /** The person had removed one of the recipes and has to decide whether to restore it. */
  hasRemoved: z.boolean().optional(),
})

export type ReadRecipesAnswer = z.infer<typeof readRecipesAnswerSchema>

// Reading one recipe

export const readingRequestSchema = z.strictObject({
  itemId: noteIdSchema,
  idempotencyKey: idSchema,
  /** Which recipe to read, if the source has several. */
  recipeKey: z.string().nullable().optional(),
  sourceOrigin: sourceOriginSchema.nullable().optional(),
})

export type ReadingRequest = z.infer<typeof readingRequestSchema>

export const readingJobSchema = z.object({
  jobId: idSchema,
  ...recipeSourceJobSchema.pick({
    status: true,
    issues: true,
    error: true,
    selection: true,
    carryFailed: true,
    carryOverId: true,
    recipes: true,
  }).shape,
})

export type ReadingJob = z.infer<typeof readingJobSchema>

export const readingAnswerSchema = z.discriminatedUnion('status', [
  readingJobSchema,
  z.object({ status: z.literal('already_running'), jobId: idSchema }),
  z.object({
    status: z.enum([
      'not_found',
      'source_unavailable',
      'consent_required',
      'idempotency_conflict',
      'needs_review',
    ]),
  }),
])

export type ReadingAnswer = z.infer<typeof readingAnswerSchema>

// Choosing which of the found recipes to save

/** Apps send `expected` back, so that the server notices if the recipe has changed since. */
const savedRecipeSchema = z.object({ recipeId: thingIdSchema, expected: z.string().min(1) })

const candidateSchema = z.object({
  recipeKey: z.string().nullable(),
  sourceOrigin: sourceOriginSchema,
})

/** Facts about a found recipe that distinguish it from others with the same name. */
const foundFactsSchema = z.object({
  yield: z.number().nullable(),
  ingredients: z.array(z.string()),
  equipment: z.array(z.string()),
  steps: z.array(z.string()),
})

export type FoundFacts = z.infer<typeof foundFactsSchema>

export const readingChoicesSchema = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('ready'),
    jobRevision: z.int().positive(),
    candidates: z.array(
      z.object({
        candidate: candidateSchema,
        says: foundFactsSchema.optional(),
        /** "removed_link": the saved recipe was removed from the note. */
        unavailableReason: z.string().optional(),
        /** The saved recipe to restore, if the person had deleted it or removed it from the note. */
        restore: savedRecipeSchema.optional(),
        /** Saved recipes to which this one can be added as a new version. */
        savedRecipes: z.array(savedRecipeSchema.extend({ title: z.string() })),
      }),
    ),
  }),
  z.object({ status: z.enum(['not_found', 'changed']) }),
])

export type ReadingChoices = z.infer<typeof readingChoicesSchema>

export const readingSelectionRequestSchema = z.strictObject({
  choices: z
    .array(
      z.strictObject({
        sourceOrigin: sourceOriginSchema,
        key: z.string(),
        /** Adds the found recipe as a new version of this saved one. */
        existingRecipe: savedRecipeSchema
          .extend({ candidate: candidateSchema, jobRevision: z.int().positive() })
          .optional(),
      }),
    )
    .min(1),
})

export type ReadingSelectionRequest = z.infer<typeof readingSelectionRequestSchema>

export const readingSelectionAnswerSchema = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('ready'),
    recipes: z.array(
      z.object({ recipeId: thingIdSchema, key: z.string(), sourceOrigin: sourceOriginSchema }),
    ),
  }),
  /** Nothing was saved. `reason` is a sentence for the person. */
  z.object({ status: z.literal('incomplete'), reason: z.string().optional() }),
  z.object({ status: z.enum(['not_found', 'changed']) }),
])

export type ReadingSelectionAnswer = z.infer<typeof readingSelectionAnswerSchema>

export const readingRestoreRequestSchema = savedRecipeSchema
  .extend({ sourceOrigin: sourceOriginSchema, key: z.string() })
  .strict()

export type ReadingRestoreRequest = z.infer<typeof readingRestoreRequestSchema>

export const readingRestoreAnswerSchema = z.object({
  status: z.enum(['ready', 'not_found', 'changed']),
})

export type ReadingRestoreAnswer = z.infer<typeof readingRestoreAnswerSchema>

/** Creates the first version of a recipe that was saved before recipes had versions. */
export const adoptionRequestSchema = z.strictObject({ expected: recipeContextSchema })

export type AdoptionRequest = z.infer<typeof adoptionRequestSchema>

export const adoptionAnswerSchema = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['adopted', 'already_available']), sourceRevisionId: idSchema }),
  z.object({ status: z.enum(['not_found', 'changed', 'needs_review', 'empty']) }),
])

export type AdoptionAnswer = z.infer<typeof adoptionAnswerSchema>

// Foods and pictures for the ingredients of a recipe

const noMatchesSchema = z.object({
  status: z.enum([
    'not_found',
    'needs_selection',
    'needs_review',
    'consent_required',
    'changed',
    'failed',
  ]),
})

const readyMatch = {
  status: z.literal('ready'),
  /** Names the version of the tables in which the matches were found. */
  signature: z.string(),
  /** The recipe that was matched. The phone ignores the response if its recipe has changed since. */
  context: z.record(z.string(), z.unknown()),
}

const foodMatchSchema = z.object({
  ingredientId: z.string(),
  index: z.int().nonnegative(),
  food: foodRecordSchema.optional(),
  /** Which of the food's portion sizes the amount refers to. */
  portionIndex: z.int().nonnegative().optional(),
  typicalGramsEach: z.number().positive().optional(),
  /** The food is only similar to the ingredient. */
  standIn: z.boolean().optional(),
})

export type FoodMatch = z.infer<typeof foodMatchSchema>

export const foodMatchesSchema = z.discriminatedUnion('status', [
  z.object({ ...readyMatch, foods: z.array(foodRecordSchema), matches: z.array(foodMatchSchema) }),
  noMatchesSchema,
])

export type FoodMatches = z.infer<typeof foodMatchesSchema>

const artRow = { id: z.string().nullable(), index: z.number() }

export const artMatchesSchema = z.discriminatedUnion('status', [
  z.object({
    ...readyMatch,
    // Parsed one by one: if this version of the app doesn't understand an entry, only that ingredient has no picture.
    ingredients: z.array(
      z.object({
        ...artRow,
        art: z.custom<IngredientArtId>(isIngredientArtId).nullable().catch(null),
        image: drawingSchemaOf('ingredient').nullable().catch(null),
      }),
    ),
    equipment: z.array(
      z.object({
        ...artRow,
        art: z.custom<EquipmentArtId>(isEquipmentArtId).nullable().catch(null),
        image: drawingSchemaOf('equipment').nullable().catch(null),
      }),
    ),
  }),
  noMatchesSchema,
])

export type ArtMatches = z.infer<typeof artMatchesSchema>

export const foodSearchAnswerSchema = z.object({
  foods: z
    .array(foodRecordSchema.nullable().catch(null))
    .transform((foods) => foods.filter((food) => food !== null)),
})

// Reading saved recipes again

export const rereadRequestSchema = z.strictObject({
  idempotencyKey: idSchema,
  retry: z.boolean().optional(),
})

export const nextRereadRequestSchema = z.strictObject({
  recipeId: thingIdSchema,
  retry: z.boolean(),
})

const rereadAnswerSchema = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['queued', 'running', 'already_running']), jobId: idSchema }),
  z.object({ status: z.literal('failed'), jobId: idSchema.nullable().default(null) }),
  z.object({
    status: z.enum([
      'current',
      'consent_required',
      'not_found',
      'needs_review',
      'balance_unknown',
      'balance_low',
    ]),
  }),
])

export function readRereadAnswer(body: unknown): RereadAnswer {
  return rereadAnswerSchema.safeParse(body).data ?? { status: 'failed', jobId: null }
}

export type RereadAnswer = z.infer<typeof rereadAnswerSchema>

export const rereadListSchema = z.object({
  remaining: z.array(thingIdSchema),
  failed: z.array(thingIdSchema),
  /** Recipes that need the person's decision. */
  review: z.array(thingIdSchema).optional(),
})

export type RereadList = z.infer<typeof rereadListSchema>
