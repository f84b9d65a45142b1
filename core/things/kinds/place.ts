import { z } from 'zod'
import { text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const place = defineThingKind({
  wording: { one: 'a place', many: 'Places', label: 'Place' },
  states: { visited: 'Not visited' },
  filters: [
    { key: 'unvisited', label: 'Unvisited', match: [null] },
    { key: 'visited', label: 'Visited', match: ['visited'] },
  ],
  picture: null,
  page: 'url',
  attributes: z.looseObject({
    kind: z.literal('place'),
    /** "country" or "region" for an area. */
    placeClass: text,
    subtype: text,
    /** When it is open: one line for each days that are alike. */
    hours: texts,
    phone: text,
    imageUrl: text,
    /** Its own page. */
    url: text,
  }),
})
