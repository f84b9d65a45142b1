import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'

const count = z.int().nonnegative()

/** One character of a note's document, by the document's own numbering. */
export const taskCharacterIdSchema = z.object({ client: count, clock: count })

/** How an action turned one checklist box. */
const boxReceiptSchema = z.object({
  taskId: thingIdSchema,
  /** "[x]" or "☑". */
  syntax: z.enum(['markdown', 'unicode']),
  before: z.string(),
  after: z.string(),
  originalLine: z.string().optional(),
  oldCharacter: taskCharacterIdSchema,
  newCharacter: taskCharacterIdSchema,
  /** Null at the start and at the end of the text. */
  leftNeighbor: taskCharacterIdSchema.nullable(),
  rightNeighbor: taskCharacterIdSchema.nullable(),
})

/** How a task action changed the text of one note. */
export const taskDocumentReceiptSchema = z.object({
  noteId: noteIdSchema,
  /** The update of the note's document, as base64. */
  update: z.string(),
  beforeText: z.string().optional(),
  afterText: z.string().optional(),
  boxes: z.array(boxReceiptSchema),
})

export type TaskDocumentReceipt = z.infer<typeof taskDocumentReceiptSchema>

/** A task action that the server accepted, with its place in the server's order. */
export const remoteTaskActionSchema = z.object({
  actionId: idSchema,
  sequence: count,
  receipt: taskDocumentReceiptSchema,
})

export type RemoteTaskAction = z.infer<typeof remoteTaskActionSchema>
