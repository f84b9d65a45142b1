import { z } from 'zod'
import { defineThingKind } from './defineThingKind'

export const person = defineThingKind({
  wording: { one: 'a person', many: 'People', label: 'Person' },
  removalTextByState: {},
  filters: [],
  picture: null,
  page: null,
  attributes: z.looseObject({ kind: z.literal('person') }),
})
