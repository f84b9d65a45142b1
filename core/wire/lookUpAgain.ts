import { z } from 'zod'
import { thingIdSchema } from '../ids/recordId'

/** A film as the catalogue has it, of those that may be the one that is saved. */
const filmCandidateSchema = z.object({
  tmdbId: z.string(),
  subtype: z.enum(['film', 'series']),
  title: z.string(),
  year: z.number().nullable(),
  posterUrl: z.string().nullable(),
  /** The saved thing is matched to this one now. */
  current: z.boolean(),
})

export type FilmCandidate = z.infer<typeof filmCandidateSchema>

export const lookUpAgainRequestSchema = z.object({
  /** Which film it is, where to watch that, or a product's price. */
  part: z.enum(['match', 'providers', 'price']),
  /** The candidate that the person picked. */
  pick: filmCandidateSchema.pick({ tmdbId: true, subtype: true }).optional(),
  /** Where the phone is: two capital letters. */
  region: z
    .string()
    .regex(/^[A-Z]{2}$/)
    .optional(),
})

export type LookUpAgainRequest = z.infer<typeof lookUpAgainRequestSchema>

/** What became of the lists of where to watch. */
const providersResultSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('written'), listsChanged: z.boolean() }),
  /** Nothing is to be watched in the region any more. */
  z.object({ status: z.literal('cleared'), region: z.string() }),
  z.object({ status: z.literal('none_listed'), region: z.string() }),
  z.object({ status: z.literal('no_record') }),
  /** The film itself has to be looked up first. */
  z.object({ status: z.literal('not_asked') }),
  z.object({ status: z.literal('refused') }),
  /** What was found wasn't saved. */
  z.object({ status: z.literal('failed') }),
])

export type ProvidersResult = z.infer<typeof providersResultSchema>

const priceResultSchema = z.object({
  status: z.enum(['written', 'no_price', 'unreadable', 'no_page', 'person_set']),
  priceChanged: z.boolean().default(false),
  stockChanged: z.boolean().default(false),
  reason: z.string().nullable().default(null),
})

export type PriceResult = z.infer<typeof priceResultSchema>

/** What the server found. It writes the thing itself, which then comes by sync. */
export const lookUpAgainAnswerSchema = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('matched'),
    match: z.object({ title: z.string(), year: z.number().nullable() }),
    /** It is another film than before. */
    rematched: z.boolean(),
    /** Names of attributes: those with a new value, and those that the person had set. */
    changed: z.array(z.string()),
    kept: z.array(z.string()),
    providers: providersResultSchema,
  }),
  z.object({ status: z.literal('providers_checked'), providers: providersResultSchema }),
  z.object({ status: z.literal('price_checked'), price: priceResultSchema }),
  z.object({ status: z.literal('candidates'), candidates: z.array(filmCandidateSchema) }),
  z.object({ status: z.literal('no_match'), query: z.string() }),
  z.object({ status: z.literal('just_checked') }),
  z.object({
    status: z.literal('refused'),
    /** "not_configured", "timed_out" or what else the source said. */
    reason: z.string(),
    httpStatus: z.number().nullable(),
  }),
  /** Another thing of the person is that film; `deleted`: one they deleted. */
  z.object({ status: z.literal('already_saved'), deleted: z.boolean(), entityId: thingIdSchema }),
  z.object({ status: z.literal('not_supported') }),
])

export type LookUpAgainAnswer = z.infer<typeof lookUpAgainAnswerSchema>
