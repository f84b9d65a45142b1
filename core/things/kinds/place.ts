import { z } from 'zod'
import { text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const place = defineThingKind({
  wording: { one: 'a place', many: 'Places', label: 'Place' },
  removalTextByState: { visited: 'Not visited' },
  filters: [
    { key: 'unvisited', label: 'Unvisited', match: [null] },
    { key: 'visited', label: 'Visited', match: ['visited'] },
  ],
  picture: null,
  page: 'url',
  attributes: z.looseObject({
    kind: z.literal('place'),
    /** "country" or "region" if the place is a whole country or region. */
    placeClass: text,
    subtype: text,
    /** Opening hours, such as "Mon–Fri 08:00–18:00". */
    hours: texts,
    phone: text,
    imageUrl: text,
    url: text,
  }),
})
