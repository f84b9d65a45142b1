import { z } from 'zod'
import { text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const website = defineThingKind({
  wording: { one: 'a website', many: 'Websites', label: 'Website' },
  states: { visited: 'Not visited' },
  filters: [
    { key: 'unvisited', label: 'Unvisited', match: [null] },
    { key: 'visited', label: 'Visited', match: ['visited'] },
  ],
  attributes: z.looseObject({ kind: z.literal('website'), url: text }),
})
