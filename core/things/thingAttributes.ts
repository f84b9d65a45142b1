import { z } from 'zod'
import { recordOf } from '../values/recordOf'
import { PRODUCT_AVAILABILITIES } from './productAvailability'
import type { ThingKind } from './thingKinds'

const text = z.string().optional()
const number = z.number().optional()
const texts = z.array(z.string()).optional()
const record = z.record(z.string(), z.unknown()).optional()

/** Open: what another version of the app keeps here has to survive a change made by this one. */
export const recipeAttributesSchema = z.looseObject({
  kind: z.literal('recipe'),
  ingredients: z
    .array(
      z.looseObject({
        text: z.string(),
        qty: z.number().nullish(),
        unit: z.string().nullish(),
      }),
    )
    .optional(),
  steps: texts,
  servings: number,
  sourceUrl: text,
  imageUrl: text,
})

const ATTRIBUTES = {
  person: z.looseObject({ kind: z.literal('person') }),
  org: z.looseObject({ kind: z.literal('org') }),
  topic: z.looseObject({ kind: z.literal('topic') }),
  other: z.looseObject({ kind: z.literal('other') }),
  task: z.looseObject({ kind: z.literal('task') }),
  place: z.looseObject({ kind: z.literal('place'), placeClass: text, subtype: text }),
  recipe: recipeAttributesSchema,
  movie_tv: z.looseObject({
    kind: z.literal('movie_tv'),
    subtype: z.enum(['film', 'series']).optional(),
    tmdbId: text,
    year: number,
    director: text,
    genres: texts,
    runtimeMinutes: number,
    seasons: number,
    cast: texts,
    posterUrl: text,
    position: z.looseObject({ season: number, episode: number }).optional(),
    watchProviders: record,
  }),
  book: z.looseObject({
    kind: z.literal('book'),
    authors: texts,
    publishedAt: text,
    pageCount: number,
    publisher: text,
    description: text,
    genres: texts,
    coverUrl: text,
    progress: z.looseObject({ page: number, percent: number }).optional(),
    isbn13: text,
    isbn10: text,
    googleBooksId: text,
  }),
  product: z.looseObject({
    kind: z.literal('product'),
    price: z.looseObject({ amount: z.number(), currency: z.string() }).optional(),
    merchant: text,
    availability: z.enum(PRODUCT_AVAILABILITIES).optional(),
    productUrl: text,
    imageUrl: text,
    brand: text,
    model: text,
    variants: texts,
    warrantyUntil: text,
    serialNumber: text,
  }),
  article_paper: z.looseObject({
    kind: z.literal('article_paper'),
    subtype: z.enum(['article', 'paper', 'post']).optional(),
    publisher: text,
    authors: texts,
    publishedAt: z.string().trim().min(1).optional(),
    readingMinutes: number,
    pageCount: number,
    venue: text,
    abstract: text,
    sourceUrl: text,
  }),
  podcast: z.looseObject({
    kind: z.literal('podcast'),
    subtype: text,
    showName: text,
    episodeNumber: number,
    durationMinutes: number,
    publishedAt: text,
    audioUrl: text,
  }),
  event: z.looseObject({
    kind: z.literal('event'),
    ticketRef: text,
    venueName: text,
    link: text,
    attendees: z.array(z.unknown()).optional(),
  }),
  website: z.looseObject({ kind: z.literal('website'), url: text }),
} satisfies Record<ThingKind, z.ZodType>

export type ThingAttributes = { [Kind in ThingKind]: z.infer<(typeof ATTRIBUTES)[Kind]> }

const SCHEMAS: { [Kind in ThingKind]: z.ZodType<ThingAttributes[Kind]> } = ATTRIBUTES

/** Reads stored attributes as those of a kind; a value that doesn't fit is left out. */
export function parseObjectAttributes<Kind extends ThingKind>(
  kind: Kind,
  stored: unknown,
): ThingAttributes[Kind] {
  const attributes = { ...recordOf(stored), kind }
  const read = SCHEMAS[kind].safeParse(attributes)
  if (read.success) return read.data
  const unfit = new Set(read.error.issues.map((issue) => issue.path[0]))
  const fitting = Object.entries(attributes).filter(([key]) => !unfit.has(key))
  return SCHEMAS[kind].parse(Object.fromEntries(fitting))
}
