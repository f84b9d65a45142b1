import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { rowTimes } from './rowTimes'
import { storedMediaSchema } from './storedMedia'
import { timestampSchema } from './timestamp'

export const relatedReasonTypeSchema = z.enum([
  'linked',
  'duplicate',
  'shared_thing',
  'same_author',
  'same_topic',
])

/** A note that the server found related to another. */
export const noteRelatedSchema = z.object({
  itemId: idSchema,
  relatedId: idSchema,
  rank: z.int().nonnegative().default(0).catch(0),
  reasonType: relatedReasonTypeSchema.nullable().catch(null),
  reasonLabel: z.string().default(''),
  savedAt: timestampSchema.nullable().default(null).catch(null),
  picture: storedMediaSchema.nullable().default(null).catch(null),
  ...rowTimes,
})

export type NoteRelated = z.infer<typeof noteRelatedSchema>

export const notePairKindSchema = z.enum(['linked', 'not_related'])

/** What the person said about two notes. */
export const notePairSchema = z.object({
  itemA: idSchema,
  itemB: idSchema,
  kind: notePairKindSchema.nullable().catch(null),
  ...rowTimes,
})

export type NotePair = z.infer<typeof notePairSchema>

export const notePairOpPayloadSchema = z.object({
  otherItemId: idSchema,
  kind: notePairKindSchema,
})

/** The order in which a pair is stored, so that it has one row whichever note it was made from. */
export function orderNotePair(one: string, other: string): { noteA: string; noteB: string } {
  const a = one.toLowerCase()
  const b = other.toLowerCase()
  return a <= b ? { noteA: a, noteB: b } : { noteA: b, noteB: a }
}
