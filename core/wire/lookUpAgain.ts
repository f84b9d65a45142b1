import { z } from 'zod'
import { thingIdSchema } from '../ids/recordId'

/** A film or series that may match the saved thing. */
const filmCandidateSchema = z.object({
  tmdbId: z.string(),
  subtype: z.enum(['film', 'series']),
  title: z.string(),
  year: z.number().nullable(),
  posterUrl: z.string().nullable(),
  current: z.boolean(),
})

export type FilmCandidate = z.infer<typeof filmCandidateSchema>

export const lookUpAgainRequestSchema = z.object({
  /** What to look up: which film it is, where to watch it, or a product's price. */
  part: z.enum(['match', 'providers', 'price']),
  pick: filmCandidateSchema.pick({ tmdbId: true, subtype: true }).optional(),
  region: z
    .string()
    .regex(/^[A-Z]{2}$/)
    .optional(),
})

export type LookUpAgainRequest = z.infer<typeof lookUpAgainRequestSchema>

/** The result for "where to watch". */
const providersResultSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('written'), listsChanged: z.boolean() }),
  /** The film can't be watched in the region, so the earlier list was deleted. */
  z.object({ status: z.literal('cleared'), region: z.string() }),
  z.object({ status: z.literal('none_listed'), region: z.string() }),
  z.object({ status: z.literal('no_record') }),
  /** The film or the person's region isn't known. */
  z.object({ status: z.literal('not_asked') }),
  z.object({ status: z.literal('refused') }),
  /** The result couldn't be saved. */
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

/** The result of looking something up. New details arrive through sync. */
export const lookUpAgainAnswerSchema = z.discriminatedUnion('status', [
  z.object({
    status: z.literal('matched'),
    match: z.object({ title: z.string(), year: z.number().nullable() }),
    /** The thing wasn't matched with this film before. */
    rematched: z.boolean(),
    /** Names of attributes that changed. */
    changed: z.array(z.string()),
    /** Names of attributes that kept the value entered by the person. */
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
    /** "not_configured", "timed_out", or another reason given by the source. */
    reason: z.string(),
    httpStatus: z.number().nullable(),
  }),
  /** The person has already saved this film as another thing. `deleted` means that they have deleted that thing. */
  z.object({ status: z.literal('already_saved'), deleted: z.boolean(), entityId: thingIdSchema }),
  z.object({ status: z.literal('not_supported') }),
])

export type LookUpAgainAnswer = z.infer<typeof lookUpAgainAnswerSchema>
