import { idSchema, noteIdSchema } from '@fendles/core/ids/recordId'
import { fnv1a } from '@fendles/core/values/fnv1a'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** The stored data about the last save, until Home has shown it. */
const saveReceiptRecordSchema = z.object({
  id: idSchema,
  noteIds: z.array(noteIdSchema).min(1),
  savedAt: timestampSchema,
  /** When the person first saw the message. */
  shownAt: timestampSchema.optional(),
  /** The same for tasks found in the notes, which arrive a little later. */
  findsShownAt: timestampSchema.optional(),
  /** Hashes of the notes' text as it was saved. */
  textHashes: z.record(z.string(), z.string()),
  /** Notes from earlier saves whose message was seen, with the time until which it was visible. */
  toldBefore: z.record(z.string(), timestampSchema).default({}),
})

export type SaveReceiptRecord = z.infer<typeof saveReceiptRecordSchema>

/** Invalid data counts as no message. The next save overwrites it. */
export function parseSaveReceipt(text: string | null): SaveReceiptRecord | null {
  return saveReceiptRecordSchema.safeParse(parsedJson(text)).data ?? null
}

/** Used to detect whether a note was edited since. Ignores surrounding white space. */
export function savedTextHash(text: string): string {
  return fnv1a(text.trim()).toString(16).padStart(8, '0')
}
