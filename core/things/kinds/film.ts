import { z } from 'zod'
import { watchProvidersSchema } from '../watchProviders'
import { number, text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const film = defineThingKind({
  wording: { one: 'a film or show', many: 'Movies', label: 'Film' },
  removalTextByState: { watching: 'Not watching', watched: 'Not watched' },
  offered: ['watching'],
  filters: [
    { key: 'to_watch', label: 'To watch', match: [null] },
    { key: 'watched', label: 'Watched', match: ['watched'] },
  ],
  picture: 'posterUrl',
  page: null,
  attributes: z.looseObject({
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
    watchProviders: watchProvidersSchema.optional(),
  }),
})
