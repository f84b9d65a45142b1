import { replaceFiles } from '@fendles/core/files/fileLinks'
import { idSchema, noteIdSchema } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { fnv1a } from '@fendles/core/values/fnv1a'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** The stored data about the last save, for the messages on Home. */
const saveReceiptRecordSchema = z.object({
  id: idSchema,
  noteIds: z.array(noteIdSchema).min(1),
  savedAt: timestampSchema,
  /** When the person first saw the message. */
  shownAt: timestampSchema.optional(),
  /** When the person first saw the message about tasks found in the notes, which arrives a little later. */
  findsShownAt: timestampSchema.optional(),
  /** By note id. */
  textHashes: z.record(z.string(), z.string()),
  /**
   * Maps the notes of earlier saves to the time when the message about that save disappeared.
   * Leaves out saves whose message the person never saw.
   */
  toldBefore: z.record(z.string(), timestampSchema).default({}),
})

export type SaveReceiptRecord = z.infer<typeof saveReceiptRecordSchema>

/** Invalid data counts as no message. The next save overwrites it. */
export function parseSaveReceipt(text: string | null): SaveReceiptRecord | null {
  return saveReceiptRecordSchema.safeParse(parsedJson(text)).data ?? null
}

/**
 * Used to detect whether a note was edited after the save. Ignores white space and files, because photos that were
 * still being read when the note was saved are added to its text afterwards.
 */
export function savedTextHash(text: string): string {
  const words = collapseWhitespace(replaceFiles(text, () => ''))
  return fnv1a(words).toString(16).padStart(8, '0')
}
