import { z } from 'zod'

/** A saved thing is anything the library keeps besides notes. */
export const entityKindSchema = z.enum([
  'person',
  'place',
  'org',
  'topic',
  'other',
  'recipe',
  'movie_tv',
  'book',
  'product',
  'article_paper',
  'podcast',
  'event',
  'task',
  'website',
])

export type ThingKind = z.infer<typeof entityKindSchema>
