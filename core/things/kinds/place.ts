import { z } from 'zod'
import { text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const place = defineThingKind({
  wording: { one: 'a place', many: 'Places', label: 'Place' },
  states: { visited: 'Not visited' },
  filters: [
    { key: 'unvisited', label: 'Unvisited', match: [null] },
    { key: 'visited', label: 'Visited', match: ['visited'] },
  ],
  attributes: z.looseObject({ kind: z.literal('place'), placeClass: text, subtype: text }),
})
