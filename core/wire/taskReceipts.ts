import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'

const count = z.int().nonnegative()

/** The id that Yjs gives to a character in the text of a note. */
const taskCharacterIdSchema = z.object({ client: count, clock: count })

const boxReceiptSchema = z.object({
  taskId: thingIdSchema,
  /** "[x]" or "☑". */
  syntax: z.enum(['markdown', 'unicode']),
  before: z.string(),
  after: z.string(),
  originalLine: z.string().optional(),
  oldCharacter: taskCharacterIdSchema,
  newCharacter: taskCharacterIdSchema,
  /** Null at the start of the text. */
  leftNeighbor: taskCharacterIdSchema.nullable(),
  /** Null at the end of the text. */
  rightNeighbor: taskCharacterIdSchema.nullable(),
})

/** How a task action changed the text of one note. */
export const taskDocumentReceiptSchema = z.object({
  noteId: noteIdSchema,
  /** The change as a Yjs update, in base64. */
  update: z.string(),
  beforeText: z.string().optional(),
  afterText: z.string().optional(),
  boxes: z.array(boxReceiptSchema),
})

export type TaskDocumentReceipt = z.infer<typeof taskDocumentReceiptSchema>

export const remoteTaskActionSchema = z.object({
  actionId: idSchema,
  sequence: count,
  receipt: taskDocumentReceiptSchema,
})

export type RemoteTaskAction = z.infer<typeof remoteTaskActionSchema>
