import { z } from 'zod'
import { number, text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const website = defineThingKind({
  wording: { one: 'a website', many: 'Websites', label: 'Website' },
  removalTextByState: { visited: 'Not visited' },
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
    /** `imageUrl` and `iconUrl` lead to copies of the site's images on our server. */
    imageUrl: text,
    imageWidth: number,
    iconUrl: text,
    /** The page no longer exists. */
    unavailable: z.boolean().optional(),
  }),
})
