import { idSchema } from '@fendles/core/ids/recordId'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'

/** What the library keeps of the last save, until Home has told of it. */
const saveReceiptRecordSchema = z.object({
  id: idSchema,
  noteIds: z.array(idSchema).min(1),
  savedAt: timestampSchema,
  /** When the person first had it in front of them. */
  shownAt: timestampSchema.optional(),
  /** Of each note's words as they were saved. */
  textHashes: z.record(z.string(), z.string()),
})

export type SaveReceiptRecord = z.infer<typeof saveReceiptRecordSchema>

/** A text that can't be read counts as no receipt; the next save writes over it. */
export function parseSaveReceipt(text: string | null): SaveReceiptRecord | null {
  if (text === null) return null
  try {
    return saveReceiptRecordSchema.safeParse(JSON.parse(text)).data ?? null
  } catch {
    return null
  }
}

const FNV_OFFSET = 2166136261
const FNV_PRIME = 16777619

/** Tells whether a note was edited since. Space around the words doesn't count. */
export function savedTextHash(text: string): string {
  let hash = FNV_OFFSET
  const words = text.trim()
  for (let index = 0; index < words.length; index++) {
    hash = Math.imul(hash ^ words.charCodeAt(index), FNV_PRIME)
  }
  return (hash >>> 0).toString(16).padStart(8, '0')
}
