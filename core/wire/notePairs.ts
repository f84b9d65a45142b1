import { z } from 'zod'
import { idFrom, type NoteId, noteIdSchema } from '../ids/recordId'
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

/** A related note, with the reason. */
export const noteRelatedSchema = z.object({
  itemId: noteIdSchema,
  relatedId: noteIdSchema,
  rank: z.int().nonnegative().default(0).catch(0),
  reasonType: relatedReasonTypeSchema.nullable().catch(null),
  reasonLabel: z.string().default(''),
  savedAt: timestampSchema.nullable().default(null).catch(null),
  picture: storedMediaSchema.nullable().default(null).catch(null),
  ...rowTimes,
})

export const notePairKindSchema = z.enum(['linked', 'not_related'])

/** The person's decision about whether two notes are related. */
export const notePairSchema = z.object({
  itemA: noteIdSchema,
  itemB: noteIdSchema,
  kind: notePairKindSchema.nullable().catch(null),
  ...rowTimes,
})

export const notePairOpPayloadSchema = z.object({
  otherItemId: noteIdSchema,
  kind: notePairKindSchema,
})

/** Puts two notes in a fixed order, so that each pair is stored in only one row. */
export function orderNotePair(one: NoteId, other: NoteId): { noteA: NoteId; noteB: NoteId } {
  const a = idFrom<NoteId>(one.toLowerCase())
  const b = idFrom<NoteId>(other.toLowerCase())
  return a <= b ? { noteA: a, noteB: b } : { noteA: b, noteB: a }
}
