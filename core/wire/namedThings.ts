import { z } from 'zod'
import { idSchema, noteIdSchema, thingIdSchema } from '../ids/recordId'
import { rowTimes } from './rowTimes'
import { storedMediaSchema } from './storedMedia'
import { timestampSchema } from './timestamp'

export const namedThingKindSchema = z.enum([
  'video',
  'article',
  'podcast_episode',
  'course',
  'book',
  'film_show',
  'place',
  'product',
  'paper',
  'website',
  'recipe',
  'event',
  'app',
  'other',
])

const namedThingStatusSchema = z.enum(['looking', 'found', 'possible', 'none'])
const namedThingVerdictSchema = z.enum(['confirmed', 'rejected', 'removed'])

const position = z.int().nonnegative().optional()

/** Where a note or its source mentions the thing. */
export const namedThingAtSchema = z.object({
  startSec: z.number().nonnegative().optional(),
  mediaIndex: position,
  /** Which of the note's own pictures shows it, counted from 1. */
  photo: z.int().positive().optional().catch(undefined),
  charStart: position,
  charEnd: position,
})

const namedThingFactsSchema = z.object({
  price: z
    .object({ amount: z.number().nonnegative(), currency: z.string().length(3) })
    .optional()
    .catch(undefined),
  startsAt: z.string().min(1).optional().catch(undefined),
  venue: z.string().min(1).optional().catch(undefined),
})

const text = z.string().optional()

/** The result of looking the thing up. */
export const namedThingMatchSchema = z.object({
  url: text,
  title: text,
  creator: text,
  site: text,
  domain: text,
  thumbnail: storedMediaSchema.optional().catch(undefined),
  durationSec: z.number().nonnegative().optional(),
  facts: namedThingFactsSchema.optional().catch(undefined),
  /** The password, if the thing is a Wi-Fi network. */
  code: text.catch(undefined),
  checkedAt: timestampSchema.optional(),
  noneReason: z.enum(['nothing_credible', 'unfinished', 'failed']).optional().catch(undefined),
  videoReason: z
    .enum(['gone', 'private', 'blocked', 'too_large', 'no_answer', 'unknown'])
    .optional()
    .catch(undefined),
  /** Set if the thing is a recipe that isn't written in the saved page or post. */
  notInSave: z.literal(true).optional().catch(undefined),
  creatorUrl: text.catch(undefined),
})

export type NamedThingMatch = z.infer<typeof namedThingMatchSchema>

/** Something that a note mentions, such as a film or a place. */
export const namedThingSchema = z.object({
  id: idSchema,
  itemId: noteIdSchema,
  saidAs: z.string(),
  kind: namedThingKindSchema.nullable().catch(null),
  ordinal: z.int().nonnegative().default(0).catch(0),
  at: namedThingAtSchema.nullable().default(null).catch(null),
  status: namedThingStatusSchema.nullable().catch(null),
  match: namedThingMatchSchema.nullable().default(null).catch(null),
  /** The thing in the library, if it has been saved there. */
  entityId: thingIdSchema.nullable().default(null).catch(null),
  verdict: namedThingVerdictSchema.nullable().default(null).catch(null),
  verdictUrl: z.string().nullable().default(null),
  rejectedUrls: z.array(z.string()).default([]).catch([]),
  decidedBy: z.enum(['finder', 'person']).nullable().default(null).catch(null),
  ...rowTimes,
})

export type NamedThing = z.infer<typeof namedThingSchema>

export const NAMED_ADDRESS_MAX_LENGTH = 2048

const address = z.string().min(1).max(NAMED_ADDRESS_MAX_LENGTH)

/** "cleared" removes the person's decision. */
export const namedThingVerdictOpPayloadSchema = z.discriminatedUnion('verdict', [
  z.object({ verdict: z.enum(['confirmed', 'rejected']), url: address }),
  z.object({ verdict: z.enum(['removed', 'cleared']), url: address.optional() }),
])
