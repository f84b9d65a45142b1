import { idSchema, noteIdSchema } from '@fendles/core/ids/recordId'
import { fnv1a } from '@fendles/core/values/fnv1a'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** What the library keeps of the last save, until Home has told of it. */
const saveReceiptRecordSchema = z.object({
  id: idSchema,
  noteIds: z.array(noteIdSchema).min(1),
  savedAt: timestampSchema,
  /** When the person first had it in front of them. */
  shownAt: timestampSchema.optional(),
  /** The same for the tasks that were found in the notes, which come a little later. */
  findsShownAt: timestampSchema.optional(),
  /** Of each note's words as they were saved. */
  textHashes: z.record(z.string(), z.string()),
  /** The notes of earlier saves that were seen, with the time until which their receipt told of them. */
  toldBefore: z.record(z.string(), timestampSchema).default({}),
})

export type SaveReceiptRecord = z.infer<typeof saveReceiptRecordSchema>

/** A text that can't be read counts as no receipt; the next save writes over it. */
export function parseSaveReceipt(text: string | null): SaveReceiptRecord | null {
  return saveReceiptRecordSchema.safeParse(parsedJson(text)).data ?? null
}

/** Tells whether a note was edited since. Space around the words doesn't count. */
export function savedTextHash(text: string): string {
  return fnv1a(text.trim()).toString(16).padStart(8, '0')
}
