import { z } from 'zod'
import { noteIdSchema, type ThingId, thingIdSchema } from '../../ids/recordId'
import { timestampSchema } from '../../wire/timestamp'

/**
 * Limits for a recipe's content. Every record is sent to all devices, and web pages may contain anything. Code that
 * reads pages or saves edits must stay within these limits, because records that exceed them are ignored.
 */
export const RECIPE_LIMITS = {
  /** The number of ingredients, steps or pieces of equipment in one version. */
  lines: 500,
  /** A title, ingredient, tool or unit, in UTF-16 code units. */
  shortText: 1000,
  /** A step, note or reason. */
  text: 10_000,
  /** Servings, amounts and seconds. */
  number: 1e12,
} as const

const id = z.string().min(1).max(100)
const shortText = z.string().max(RECIPE_LIMITS.shortText)
const text = z.string().max(RECIPE_LIMITS.text)
const number = z.number().min(-RECIPE_LIMITS.number).max(RECIPE_LIMITS.number)
const positive = z.number().positive().max(RECIPE_LIMITS.number)
const count = z.int().nonnegative()
const listOf = <Entry extends z.ZodType>(entry: Entry) => z.array(entry).max(RECIPE_LIMITS.lines)
/** A list with room for a change to each ingredient, step and tool, and a few other changes. */
const changesOf = <Entry extends z.ZodType>(entry: Entry) =>
  z.array(entry).max(4 * RECIPE_LIMITS.lines)

/** Keeps unknown fields. Newer apps may store more, and a device that writes a record back must not delete that. */
function fields<Shape extends z.ZodRawShape>(shape: Shape): z.ZodObject<Shape> {
  return z.looseObject(shape)
}

const quantityPartSchema = fields({
  value: number,
  unit: shortText.nullable(),
  /** The text as it is in the source. */
  text: shortText,
  /** The number and the unit, exactly as they are in `text`. */
  numberText: shortText.optional(),
  unitText: shortText.optional(),
})

export type QuantityPart = z.infer<typeof quantityPartSchema>

/** Words around a quantity, such as "about". */
const qualifiers = listOf(
  fields({ position: z.enum(['before', 'after']), text: shortText }),
).optional()

const recipeQuantityExpressionSchema = z.discriminatedUnion('kind', [
  fields({ kind: z.literal('measure'), part: quantityPartSchema, qualifiers }),
  fields({
    kind: z.literal('range'),
    lower: quantityPartSchema,
    /** Missing for "2 cups or more". */
    upper: quantityPartSchema.nullish(),
    qualifiers,
  }),
  fields({
    kind: z.literal('sum'),
    parts: listOf(quantityPartSchema),
    /** Words after the quantities, such as "more for dusting". They mean that the sum isn't the whole amount. */
    extra: shortText.optional(),
    qualifiers,
  }),
  fields({
    kind: z.literal('package'),
    count: quantityPartSchema,
    size: quantityPartSchema,
    packageName: shortText,
    /** Whether the ingredient weighs `count` times `size`. False for drained food, which weighs less. */
    edibleWeight: z.boolean().optional(),
    qualifiers,
  }),
  fields({ kind: z.literal('unknown'), text: shortText, qualifiers }),
])

export type QuantityExpression = z.infer<typeof recipeQuantityExpressionSchema>

export const volumeConventionSchema = z.enum(['us', 'metric'])

/** Whether an amount is measured in US or metric cups and spoons. */
export type VolumeConvention = z.infer<typeof volumeConventionSchema>

export const amountSchema = fields({
  value: number.nullable(),
  upperValue: number.nullable(),
  unit: shortText.nullable(),
  text: shortText,
  volumeConvention: volumeConventionSchema.nullable(),
  expression: recipeQuantityExpressionSchema.optional(),
  estimated: z.boolean().optional(),
})

export type Amount = z.infer<typeof amountSchema>

/** The text in the source that a line was read from. */
const evidence = text.nullish()

/** Null for lines that were added before recipes had versions (`legacy_change`). */
const lineId = id.nullable()

const ingredientLineSchema = fields({
  id: lineId,
  text: shortText,
  amount: amountSchema,
  preparation: shortText.nullable(),
  /** The section of the recipe that the line belongs to. */
  group: shortText.nullable(),
  optional: z.boolean(),
  evidence,
  conceptId: id.nullish(),
})

export type IngredientLine = z.infer<typeof ingredientLineSchema>

/** A measure in the text of a step, such as the oven temperature. */
export const stepMeasureSchema = fields({
  start: count,
  end: count,
  value: number,
  upperValue: number.nullish(),
  unit: shortText,
  /** What `unit` measures, such as "temperature" or "volume". */
  kind: shortText,
})

export type StepMeasure = z.infer<typeof stepMeasureSchema>

const stepLineSchema = fields({
  id: lineId,
  text,
  evidence,
  ingredientUses: listOf(
    fields({ id, ingredientId: id, amount: amountSchema.nullable() }),
  ).nullable(),
  equipmentIds: listOf(id),
  durationSeconds: number.nullish(),
  /** Where the source's video shows the step. */
  video: fields({ mediaId: id, startSeconds: number, endSeconds: number }).nullable(),
  measures: listOf(stepMeasureSchema).optional(),
})

export type StepLine = z.infer<typeof stepLineSchema>

const equipmentLineSchema = fields({
  id: lineId,
  text: shortText,
  /** "source", "personal" (added or changed by the person) or "suggested" (not in the source). */
  origin: shortText,
  size: shortText.nullable(),
  evidence,
})

export type EquipmentLine = z.infer<typeof equipmentLineSchema>

export type RecipeLine = IngredientLine | StepLine | EquipmentLine

const recipeIssueSchema = fields({
  /** The name of a field, or the kind and id of a line: "step:…". */
  field: shortText,
  reason: text,
  acknowledged: z.boolean(),
})

export type RecipeIssue = z.infer<typeof recipeIssueSchema>

const recipeVideoStateSchema = fields({ state: shortText, reason: shortText.optional() })

export type RecipeVideoState = z.infer<typeof recipeVideoStateSchema>

const statedNutritionSchema = fields({
  facts: listOf(fields({ nutrient: shortText, value: number, unit: shortText.nullish() })),
})

const versionFields = {
  title: shortText,
  /** The number of servings. */
  yield: number.nullable(),
  yieldEstimated: z.boolean().optional(),
  ingredients: listOf(ingredientLineSchema),
  equipment: listOf(equipmentLineSchema),
  steps: listOf(stepLineSchema),
  notes: listOf(text).optional(),
  statedNutrition: statedNutritionSchema.optional(),
  issues: listOf(recipeIssueSchema),
  video: recipeVideoStateSchema.optional(),
}

/** A version that was read from the recipe's source. */
const recipeReadingSchema = fields({
  kind: z.literal('source_revision'),
  sourceId: id.nullable(),
  sourceVersion: shortText.nullable(),
  ...versionFields,
})

/** A version that was created from a recipe saved before recipes had versions. */
export const recipeOlderVersionSchema = fields({
  kind: z.literal('legacy_revision'),
  sourceId: z.null(),
  sourceVersion: z.null(),
  ...versionFields,
})

export type OlderVersion = z.infer<typeof recipeOlderVersionSchema>

export const recipeVersionSchema = z.discriminatedUnion('kind', [
  recipeReadingSchema,
  recipeOlderVersionSchema,
])

/** A recipe as it was read at one time. Never changes: the person's edits are stored separately. */
export type RecipeVersion = z.infer<typeof recipeVersionSchema>

const sourceRevisionId = id

const hasSameId = ({ id, value }: { id: string; value: { id: string | null } | null }) =>
  !value || value.id === id
const ID_MISMATCH = 'Change ID does not match its value.'

export const recipePersonalChangeSchema = fields({
  kind: z.literal('personal_change'),
  sourceRevisionId,
  target: z.discriminatedUnion('type', [
    fields({ type: z.literal('title'), value: shortText }),
    fields({ type: z.literal('yield'), value: number.nullable() }),
    // Replaces or adds the line with the id. Deletes it if `value` is null.
    fields({ type: z.literal('ingredient'), id, value: ingredientLineSchema.nullable() }).refine(
      hasSameId,
      ID_MISMATCH,
    ),
    fields({ type: z.literal('step'), id, value: stepLineSchema.nullable() }).refine(
      hasSameId,
      ID_MISMATCH,
    ),
    fields({ type: z.literal('equipment'), id, value: equipmentLineSchema.nullable() }).refine(
      hasSameId,
      ID_MISMATCH,
    ),
    fields({ type: z.literal('ingredient_order'), ids: listOf(id) }),
    fields({ type: z.literal('step_order'), ids: listOf(id) }),
    fields({ type: z.literal('equipment_order'), ids: listOf(id) }),
  ]),
})

export type PersonalChange = z.infer<typeof recipePersonalChangeSchema>

export type ChangeTarget = PersonalChange['target']

/** The person's changes from before recipes had versions. */
const recipeOlderChangeSchema = fields({
  kind: z.literal('legacy_change'),
  sourceRevisionId,
  ingredients: listOf(
    fields({ text: shortText, qty: number.nullish(), unit: shortText.nullish() }),
  ).nullable(),
  steps: listOf(text).nullable(),
  servings: number.nullable(),
})

export type OlderChange = z.infer<typeof recipeOlderChangeSchema>

const recipeChangeSchema = z.discriminatedUnion('kind', [
  recipePersonalChangeSchema,
  recipeOlderChangeSchema,
])

export type RecipeChange = z.infer<typeof recipeChangeSchema>

const savedChangeSchema = fields({ id, revision: count, content: recipeChangeSchema })

export type SavedChange = z.infer<typeof savedChangeSchema>

/** A key from recipeCookingVersion.ts. It is long because it contains the version's changes. */
const cookingVersion = z.string().max(10_000_000)

const portionSchema = fields({
  kind: z.enum(['servings', 'grams', 'batch']),
  amount: number,
})

export type Portion = z.infer<typeof portionSchema>

const batch = {
  cookingServings: positive.nullable(),
  /** 1 means the recipe as written. */
  batchScale: positive,
}

const batchToEat = {
  ...batch,
  portion: portionSchema.nullable(),
  /** The weight of the whole dish. Ignored once the recipe or the batch size has changed. */
  finishedWeight: fields({
    grams: positive,
    batchScale: positive,
    recipeVersion: cookingVersion,
  }).nullable(),
}

export const recipeSelectionSchema = fields({
  kind: z.literal('selection'),
  sourceRevisionId,
  ...batchToEat,
})

/** Which version is shown, and how much of it the person cooks and eats. */
export type RecipeSelection = z.infer<typeof recipeSelectionSchema>

/** The recipe's version and changes that a cooking session or another record is based on. */
const recipeSnapshot = {
  sourceRevisionId,
  personalChanges: changesOf(savedChangeSchema),
  /** Changes that apply to one cooking session only. */
  sessionChanges: changesOf(recipePersonalChangeSchema),
}

const foodNutrient = z.number().nullish()

export const foodRecordSchema = fields({
  id: z.union([z.number(), id]),
  name: shortText,
  source: fields({
    dataset: shortText,
    version: shortText,
    url: text,
    energyNutrientId: z.union([z.number(), shortText]).nullish(),
  }),
  per100g: z
    .object({
      calories: foodNutrient,
      protein: foodNutrient,
      carbs: foodNutrient,
      fat: foodNutrient,
    })
    .catchall(foodNutrient),
  portions: listOf(fields({ amount: number, unit: shortText, grams: number })),
})

export type FoodRecord = z.infer<typeof foodRecordSchema>

/** The type `usda` is used for foods from any database. `record.source.dataset` says which one it was. */
const chosenFoodSchema = z.discriminatedUnion('type', [
  fields({
    type: z.literal('usda'),
    fdcId: z.number(),
    record: foodRecordSchema.nullish(),
    matchingPortion: fields({
      index: count,
      unit: shortText,
      chosenBy: z.literal('person').optional(),
    }).optional(),
    typicalGramsEach: positive.optional(),
    /** Set by other versions of the app once they have looked for a typical weight. */
    weightAsked: z.boolean().optional(),
    /** Whether this is only the most similar food in the database. */
    standIn: z.boolean().optional(),
  }),
  fields({
    type: z.literal('package'),
    label: shortText,
    servingGrams: positive,
    calories: number,
    protein: number,
    carbs: number,
    fat: number,
  }),
  fields({ type: z.literal('unknown') }),
])

export type ChosenFood = z.infer<typeof chosenFoodSchema>

const recipeNutritionEvidenceSchema = fields({
  kind: z.literal('nutrition_evidence'),
  ...recipeSnapshot,
  ingredientId: id,
  amount: amountSchema,
  /** Whether the ingredient is included in the estimate. */
  included: z.boolean(),
  foodOrigin: z.enum(['person', 'automatic']),
  food: chosenFoodSchema,
})

/** The food that an ingredient was matched to. */
export type NutritionEvidence = z.infer<typeof recipeNutritionEvidenceSchema>

const recipeIngredientMeasurementSchema = fields({
  kind: z.literal('ingredient_measurement'),
  ...recipeSnapshot,
  ingredientId: id,
  recipeVersion: cookingVersion,
  batchScale: positive,
  measurement: fields({ kind: z.literal('edible_weight'), grams: positive }),
})

export type IngredientMeasurement = z.infer<typeof recipeIngredientMeasurementSchema>

const foodSnapshotSchema = fields({
  ingredientId: id,
  evidence: recipeNutritionEvidenceSchema.nullable(),
  measurement: recipeIngredientMeasurementSchema.nullable(),
})

export type FoodSnapshot = z.infer<typeof foodSnapshotSchema>

export const recipeCookingSessionSchema = fields({
  kind: z.literal('cooking_session'),
  ...recipeSnapshot,
  sessionChangesRevision: count,
  ...batchToEat,
  currentStepId: id.nullable(),
  /** Ingredients that were ticked in a step. */
  checkedUses: listOf(fields({ stepId: id, ingredientUseId: id })),
  /** Null while the session is active. */
  finishedAt: timestampSchema.nullable(),
  foodSnapshots: listOf(foodSnapshotSchema),
})

export type CookingSession = z.infer<typeof recipeCookingSessionSchema>

export const recipeOccurrenceSchema = fields({
  kind: z.literal('occurrence'),
  ...recipeSnapshot,
  /** Null if the person recorded it without a cooking session. */
  sessionId: id.nullable(),
  occurredAt: timestampSchema,
  ...batch,
  note: text.nullable(),
})

/** One occasion on which the recipe was made. */
export type Occurrence = z.infer<typeof recipeOccurrenceSchema>

const clockReadingSchema = fields({
  deviceId: id,
  processId: id,
  /** Null if the device doesn't provide it. */
  bootId: id.nullable(),
  /** Time since the device started. In browsers, time since the page was opened. */
  monotonicMilliseconds: z.number(),
  wallTime: z.string(),
})

export type ClockReading = z.infer<typeof clockReadingSchema>

const recipeTimerSchema = fields({
  kind: z.literal('timer'),
  sessionId: id,
  stepId: id.nullable(),
  name: shortText,
  durationSeconds: positive,
  /** When to check on the food, in seconds from the start: the lower end of "8 to 10 minutes". */
  checkSeconds: positive.optional(),
  /** The time left at the last start, pause or change. */
  remainingSeconds: number,
  startedAt: timestampSchema.nullable(),
  state: z.enum(['ready', 'running', 'paused', 'expired', 'canceled']),
  deadlineAt: timestampSchema.nullable(),
  clockAnchor: clockReadingSchema.nullable(),
  /** The device that rings. Only one does. */
  alertDeviceId: id,
  /** Unused. Null in new timers. */
  alertId: shortText.nullable(),
  /** False if the remaining time could only be estimated. */
  timeCertain: z.boolean(),
})

export type RecipeTimer = z.infer<typeof recipeTimerSchema>

const recipePlannedTaskSchema = fields({
  kind: z.literal('planned_task'),
  sourceRevisionId,
  taskId: thingIdSchema,
})

export type PlannedTask = z.infer<typeof recipePlannedTaskSchema>

/** Links the recipe to a task for buying an ingredient. */
const recipeGroceryContributionSchema = fields({
  kind: z.literal('grocery_contribution'),
  taskId: thingIdSchema,
})

const sourceOrigin = z.enum(['external', 'person'])

const sourceJobStatusSchema = z.enum([
  'queued',
  'running',
  'ready',
  'incomplete',
  'canceled',
  'failed',
  'interrupted',
])

export type SourceJobStatus = z.infer<typeof sourceJobStatusSchema>

export const recipeSourceJobSchema = fields({
  kind: z.literal('source_job'),
  status: sourceJobStatusSchema,
  issues: listOf(recipeIssueSchema),
  error: text.nullable(),
  /** "moved" if the new version is now shown, "kept" if the previous one still is. */
  selection: z.enum(['moved', 'kept']).optional(),
  carryFailed: z.boolean().optional(),
  carryOverId: id.optional(),
  recipes: listOf(
    fields({
      key: shortText.nullable(),
      title: shortText,
      sourceOrigin: sourceOrigin.optional(),
      sourceUrl: text.nullish(),
    }),
  ),
  /** The new version, if it was saved without being shown. */
  savedVersionId: id.optional(),
  /**
   * Until this is true, the app doesn't show `savedVersionId` unless the person chooses it. Set
   * once a newer version is shown.
   */
  apartCleared: z.boolean().optional(),
  itemId: noteIdSchema,
  candidates: listOf(
    fields({
      recipeKey: shortText.nullish(),
      sourceId: id,
      sourceOrigin,
      sourceVersion: shortText,
    }),
  ),
  sources: listOf(fields({ origin: sourceOrigin, version: shortText })),
  automaticReview: z.boolean(),
  video: recipeVideoStateSchema.optional(),
})

/** One reading of a recipe's source, such as a web page. Requests call the record's id `jobId`. */
export type SourceJob = z.infer<typeof recipeSourceJobSchema>

const recipeRepairSchema = fields({
  kind: z.literal('recipe_repair'),
  /** "ready" and "incomplete" mean that the repair is finished. */
  status: shortText,
  result: recipeVersionSchema.nullish(),
  algorithmVersion: count,
  sourceRevisionId,
  base: recipeVersionSchema,
  personalChanges: changesOf(savedChangeSchema),
  startedAt: timestampSchema,
  noAmountIngredientIds: listOf(id).optional(),
})

/** A version that was read again with better rules. `result` replaces `base` and its changes. */
export type RecipeRepair = z.infer<typeof recipeRepairSchema>

const carryEntrySchema = fields({
  changeId: id,
  /** "not_carried" if the change doesn't fit the newer version. */
  outcome: shortText,
  reason: z.enum(['line_gone', 'step_split', 'unclear']).nullish(),
  answer: z.enum(['let_go', 'added']).nullable(),
  answeredAt: timestampSchema.nullish(),
})

export type CarryEntry = z.infer<typeof carryEntrySchema>

export const recipeCarryOverSchema = fields({
  kind: z.literal('carry_over'),
  fromVersionId: id,
  toVersionId: id,
  status: z.enum(['done', 'failed']),
  seenAt: timestampSchema.nullable(),
  /**
   * Only used if `status` is "failed". Until this is true, the app doesn't show `toVersionId`
   * unless the person chooses it. Set once a newer version is shown.
   */
  apartCleared: z.boolean().optional(),
  entries: changesOf(carryEntrySchema),
})

/** How the person's changes were applied to a newer version. */
export type CarryOver = z.infer<typeof recipeCarryOverSchema>

const recipeIssueAcknowledgmentSchema = fields({
  kind: z.literal('issue_acknowledgment'),
  sourceRevisionId,
  field: shortText,
  reason: text,
  acknowledged: z.boolean(),
})

export type IssueAcknowledgment = z.infer<typeof recipeIssueAcknowledgmentSchema>

export const recipeRecordContentSchema = z.discriminatedUnion('kind', [
  recipeReadingSchema,
  recipeOlderVersionSchema,
  recipePersonalChangeSchema,
  recipeOlderChangeSchema,
  recipeSelectionSchema,
  recipeCookingSessionSchema,
  recipeOccurrenceSchema,
  recipeTimerSchema,
  recipePlannedTaskSchema,
  recipeGroceryContributionSchema,
  recipeSourceJobSchema,
  recipeRepairSchema,
  recipeCarryOverSchema,
  recipeNutritionEvidenceSchema,
  recipeIngredientMeasurementSchema,
  recipeIssueAcknowledgmentSchema,
])

export type RecipeRecordContent = z.infer<typeof recipeRecordContentSchema>

export type RecipeRecord = {
  id: string
  recipeId: ThingId
  /** 1 for a new record; increases with every change. */
  revision: number
  content: RecipeRecordContent
  createdAt: string
  updatedAt: string
  /** Deleted records keep their content. */
  deletedAt: string | null
}
