import { z } from 'zod'
import { fendleIdSchema, idSchema } from '../ids/recordId'
import { toldSchema } from './othersWouldSee'

/** "dismissed": by the person. "declined": by the server, for example because a newer act replaces it. */
const actStatusSchema = z.enum(['proposed', 'applied', 'undone', 'dismissed', 'declined'])

export type ActStatus = z.infer<typeof actStatusSchema>

const text = z.string().nullable().default(null)

const actFendleSchema = z.object({ id: fendleIdSchema, name: z.string(), path: z.string() })

export type ActFendle = z.infer<typeof actFendleSchema>

/** What an act is about, with current names. `describeAct` turns it into text. */
const actFactsSchema = z.object({
  name: z.string(),
  /** The current or future path of a fendle. */
  path: z.string().nullable(),
  /** How many notes the act moves. Null if it only changes a single note, thing or fendle. */
  notes: z.int().nullable(),
  /** How many nested fendles move as well. */
  innerFendles: z.int(),
  from: z.array(actFendleSchema),
  to: z.array(actFendleSchema),
})

export type ActFacts = z.infer<typeof actFactsSchema>

/** One change to the library that the Librarian proposes or has made. */
export const librarianActSchema = z.object({
  id: idSchema,
  /** A newer server may send types that this app doesn't know. */
  opType: z.string(),
  summary: z.string(),
  facts: actFactsSchema,
  /** The words in a note that support the change. */
  rationale: text,
  payload: z.record(z.string(), z.unknown()).nullable().default(null),
  status: actStatusSchema,
  targetItemId: text,
  targetCategoryId: text,
})

export type LibrarianAct = z.infer<typeof librarianActSchema>

/**
 * Counts the notes in a plan for new fendles. Of all `notes`, `placed` are moved to a fendle, and
 * `stay` aren't.
 */
const shapeSummarySchema = z.object({
  placed: z.int(),
  notes: z.int(),
  stay: z.int(),
  stayBecause: z.record(z.string(), z.int()),
  /** Whether notes that fit nowhere stay on their fendles or are taken off them. */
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
  /** "dismissed" if none of its acts was applied and none is left to decide. */
  status: z.enum(['open', 'dismissed', 'done']),
  /** Acts that the person has accepted and a run has yet to apply. */
  accepted: z.array(idSchema).default([]),
  shape: shapeSummarySchema.nullable().default(null),
})

export const changeSetDetailSchema = z.object({
  changeSet: changeSetSchema,
  actions: z.array(librarianActSchema),
})

export type ChangeSetDetail = z.infer<typeof changeSetDetailSchema>

/** Without ids, the request changes all acts that it can: an undo, for example, changes all applied acts. */
export const chosenActsRequestSchema = z.object({ actionIds: z.array(idSchema).optional() })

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
    /** Acts that were only partly applied, because something was changed in the meantime. */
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
    partly: z.array(failedActSchema),
  }),
])

/** A change made by the Librarian, or the filing of a new note. */
const loggedChangeSchema = z.object({
  id: idSchema,
  opType: z.string(),
  summary: z.string(),
  detail: z.record(z.string(), z.unknown()).nullable().default(null),
  rationale: text,
  /** What created the change set, or "filing" for a new note. */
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
