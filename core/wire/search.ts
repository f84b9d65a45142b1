import { z } from 'zod'
import { idFrom, type NoteId } from '../ids/recordId'
import { SEARCH_MAX_LIMIT, SEARCH_SEMANTIC_TOP_K } from '../limits/limits'
import { SEARCH_SOURCES, type SearchSource } from '../search/searchFilters'
import { thingKindSchema } from '../things/thingKinds'
import { timestampSchema } from './timestamp'

/** "1" means yes. For no, the field is omitted. */
const yes = z.literal('1').optional()

export const searchByMeaningRequestSchema = z.object({
  q: z.string().trim().min(1),
  limit: z.int().min(1).max(SEARCH_MAX_LIMIT).default(SEARCH_SEMANTIC_TOP_K),
  offset: z.int().min(0).default(0),
  has_task: yes,
  category_id: z.string().optional(),
  /** Only the fendle itself, without nested ones. */
  only_here: yes,
  /** Kinds of things that the notes mention. */
  kinds: z.array(z.union([thingKindSchema, z.literal('video')])).optional(),
  saved_after: timestampSchema.optional(),
  saved_before: timestampSchema.optional(),
  content: z.enum(Object.keys(SEARCH_SOURCES) as SearchSource[]).optional(),
  include_archived: yes,
})

export type SearchByMeaningRequest = z.input<typeof searchByMeaningRequestSchema>

/** The file of a note that contains a match. `name` is null for pictures, whose names say nothing. */
export const foundFileSchema = z.object({
  id: z.string(),
  name: z.string().nullable(),
  /** Null if the file has no pages or the page is unknown. */
  page: z.int().nullable(),
})

export type FoundFile = z.infer<typeof foundFileSchema>

const searchHitSchema = z.looseObject({
  id: z.string().transform(idFrom<NoteId>),
  title: z.string().nullable(),
  snippet: z.string(),
  highlights: z.array(z.object({ start: z.number(), end: z.number() })),
  placeLabel: z.string().nullable(),
  status: z.string(),
  dueAt: z.string().nullable(),
  createdAt: z.string(),
  matchedIn: z.string(),
  matchedVia: z.string().nullable().optional(),
  /**
   * Where the match is in the text of a web page, file or recording. Devices don't have that text,
   * and send `sourceLocator` to the server to read the passage.
   */
  sourceLocator: z.unknown().optional(),
  file: foundFileSchema.optional(),
  /**
   * Whether a saved page, a recording or one page of a file contains every word of the query. The snippet is then from
   * there. Older servers don't say.
   */
  hasAllWords: z.boolean().optional(),
})

export type SearchHit = z.infer<typeof searchHitSchema>

export const searchByMeaningResponseSchema = z.looseObject({
  results: z.array(searchHitSchema),
  hasMore: z.boolean().default(false),
  /**
   * How many archived notes contain every word of the query, also in their files and saved pages. Only counted if no
   * other note does. Older servers don't say.
   */
  archived: z.number().optional(),
  semanticAvailable: z.boolean(),
  unavailableReason: z.string().optional(),
  /** Sources that couldn't be searched completely. */
  partialSources: z.array(z.string()).optional(),
})

export type SearchByMeaningResponse = z.infer<typeof searchByMeaningResponseSchema>
