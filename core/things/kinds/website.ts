import { z } from 'zod'
import { number, text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const website = defineThingKind({
  wording: { one: 'a website', many: 'Websites', label: 'Website' },
  states: { visited: 'Not visited' },
  opened: 'visited',
  filters: [
    { key: 'unvisited', label: 'Unvisited', match: [null] },
    { key: 'visited', label: 'Visited', match: ['visited'] },
  ],
  picture: null,
  page: 'url',
  attributes: z.looseObject({
    kind: z.literal('website'),
    url: text,
    siteName: text,
    description: text,
    /** The site's large picture and how wide it is, and its icon, as our server keeps them. */
    imageUrl: text,
    imageWidth: number,
    iconUrl: text,
    /** The page is gone. */
    unavailable: z.boolean().optional(),
  }),
})
