import { z } from 'zod'
import { SEARCH_MAX_LIMIT } from '../ids/limits'
import { thingKindSchema } from '../things/thingKinds'
import { timestampSchema } from './timestamp'

/** A yes in a query; no is said by leaving it out. */
const yes = z.literal('1').optional()

/** The filters that every search of the server takes. */
export const searchFilters = {
  has_task: yes,
  category_id: z.string().optional(),
  /** Only the fendle itself, without those inside it. */
  only_here: yes,
  /** Kinds of things, joined by commas. */
  kinds: z
    .string()
    .transform((kinds) => kinds.split(','))
    .pipe(z.array(thingKindSchema))
    .optional(),
  saved_after: timestampSchema.optional(),
  saved_before: timestampSchema.optional(),
  content: z.string().optional(),
  task_status: z.string().optional(),
  include_archived: yes,
}

const page = {
  q: z.string().trim().min(1),
  limit: z.coerce.number().int().min(1).max(SEARCH_MAX_LIMIT).default(SEARCH_MAX_LIMIT),
  offset: z.coerce.number().int().min(0).default(0),
}

export const searchQuerySchema = z.object({
  ...page,
  mode: z.literal('semantic').optional(),
  ...searchFilters,
})

/** `seen_ids` are the results that the phone has already. */
export const searchByMeaningRequestSchema = searchQuerySchema.extend({
  seen_ids: z.array(z.string()).default([]),
})

const partialSources = z.array(z.string()).optional()

export const searchHitSchema = z.looseObject({
  id: z.string(),
  title: z.string().nullable(),
  snippet: z.string(),
  highlights: z.array(z.object({ start: z.number(), end: z.number() })),
  placeLabel: z.string().nullable(),
  status: z.string(),
  dueAt: z.string().nullable(),
  createdAt: z.string(),
  matchedIn: z.string(),
  matchedVia: z.string().nullable().optional(),
  /** Opens a match in a source that only the server holds. */
  sourceLocator: z.unknown().optional(),
})

export type SearchHit = z.infer<typeof searchHitSchema>

export const searchByMeaningResponseSchema = z.looseObject({
  results: z.array(searchHitSchema),
  hasMore: z.boolean().default(false),
  semanticAvailable: z.boolean(),
  unavailableReason: z.string().optional(),
  /** The sources whose search did not finish. */
  partialSources,
})

export type SearchByMeaningResponse = z.infer<typeof searchByMeaningResponseSchema>

export const searchDetailsResponseSchema = z.looseObject({
  notes: z.object({
    rows: z.array(z.looseObject({ id: z.string() })),
    total: z.int().nonnegative(),
  }),
  partialSources,
})

export type SearchDetailsResponse = z.infer<typeof searchDetailsResponseSchema>
