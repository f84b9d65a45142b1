import { z } from 'zod'
import { fendleIdSchema, idSchema } from '../ids/recordId'
import { toldSchema } from './othersWouldSee'

/** What becomes of an act: "dismissed" by the person, "declined" because a newer one took its place. */
const actStatusSchema = z.enum(['proposed', 'applied', 'undone', 'dismissed', 'declined'])

export type ActStatus = z.infer<typeof actStatusSchema>

const text = z.string().nullable().default(null)

const placeSchema = z.object({ id: fendleIdSchema, name: z.string(), path: z.string() })

export type ActPlace = z.infer<typeof placeSchema>

/** What an act is about, by the names that it has now. `describeAct` makes words of it. */
const actFactsSchema = z.object({
  /** The note, thing or fendle. */
  name: z.string(),
  /** Where that fendle is or will be; null for all else. */
  path: z.string().nullable(),
  /** How many notes it moves, unless that is the one it is about. */
  notes: z.int().nullable(),
  /** How many fendles go along. */
  innerFendles: z.int(),
  /** The fendles that something leaves, and those where it comes. */
  from: z.array(placeSchema),
  to: z.array(placeSchema),
})

export type ActFacts = z.infer<typeof actFactsSchema>

/** One change of the library that the Librarian proposes or has made. */
export const librarianActSchema = z.object({
  id: idSchema,
  /** Newer servers may know others than this app. */
  opType: z.string(),
  summary: z.string(),
  facts: actFactsSchema,
  /** The words of a note that speak for it. */
  rationale: text,
  payload: z.record(z.string(), z.unknown()).nullable().default(null),
  status: actStatusSchema,
  targetItemId: text,
  targetCategoryId: text,
})

export type LibrarianAct = z.infer<typeof librarianActSchema>

/** What a planned new shape does with the notes that it considered. */
const shapeSummarySchema = z.object({
  placed: z.int(),
  notes: z.int(),
  stay: z.int(),
  stayBecause: z.record(z.string(), z.int()),
  unplaced: z.enum(['keep', 'unfile']),
  unfiled: z.int(),
})

export type ShapeSummary = z.infer<typeof shapeSummarySchema>

const changeSetSourceSchema = z.enum(['librarian', 'fill', 'rebuild', 'chat'])

export type ChangeSetSource = z.infer<typeof changeSetSourceSchema>

const changeSetSummarySchema = z.object({
  id: idSchema,
  source: z.string(),
  title: text,
  actionCount: z.int(),
  openActionCount: z.int().nullable(),
})

export type ChangeSetSummary = z.infer<typeof changeSetSummarySchema>

export const changeSetsResponseSchema = z.object({ changeSets: z.array(changeSetSummarySchema) })

const changeSetSchema = z.object({
  id: idSchema,
  source: z.string(),
  title: text,
  /** "dismissed" once nothing of it was used and nothing waits any more. */
  status: z.enum(['open', 'dismissed', 'done']),
  /** Proposed acts that the person has accepted, and that a run has still to do. */
  accepted: z.array(idSchema).default([]),
  shape: shapeSummarySchema.nullable().default(null),
})

export const changeSetDetailSchema = z.object({
  changeSet: changeSetSchema,
  actions: z.array(librarianActSchema),
})

export type ChangeSetDetail = z.infer<typeof changeSetDetailSchema>

/** Without ids, all that is still proposed. */
export const chosenActsRequestSchema = z.object({ actionIds: z.array(idSchema).optional() })

/** Does these acts, or takes them back. */
export const changeActsRequestSchema = chosenActsRequestSchema.extend({ told: toldSchema })

export const undoActRequestSchema = z.object({ told: toldSchema })

export const failedActSchema = z.object({ actionId: idSchema, message: z.string() })

export type FailedAct = z.infer<typeof failedActSchema>

const runningSchema = z.object({ status: z.literal('running'), runId: idSchema })

export const applyChangeSetResponseSchema = z.discriminatedUnion('status', [
  runningSchema,
  changeSetDetailSchema.extend({
    status: z.literal('settled'),
    appliedCount: z.int(),
    failed: z.array(failedActSchema),
    partly: z.array(failedActSchema),
  }),
])

export type ApplyAnswer = z.infer<typeof applyChangeSetResponseSchema>

export const undoChangeSetResponseSchema = z.discriminatedUnion('status', [
  runningSchema,
  z.object({
    status: z.enum(['succeeded', 'partial', 'failed']),
    undoneCount: z.int(),
    failed: z.array(failedActSchema),
    /** Of these, a part was changed since and stays. */
    partly: z.array(failedActSchema),
  }),
])

/** One change that was made, also the filing of a new note. */
const loggedChangeSchema = z.object({
  id: idSchema,
  opType: z.string(),
  summary: z.string(),
  detail: z.record(z.string(), z.unknown()).nullable().default(null),
  rationale: text,
  /** Where its change set came from, or "filing" for a new note. */
  madeBy: z.string(),
  threadId: text,
  changeSetId: text,
  status: actStatusSchema,
  appliedAt: text,
  createdAt: z.string(),
})

export type LoggedChange = z.infer<typeof loggedChangeSchema>

export const activityResponseSchema = z.object({
  entries: z.array(loggedChangeSchema),
  hasMore: z.boolean(),
  nextCursor: text,
})
