import { z } from 'zod'
import { text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const other = defineThingKind({
  wording: { one: 'a thing', many: 'Other', label: 'Other' },
  removalTextByState: {},
  filters: [],
  picture: null,
  page: null,
  attributes: z.looseObject({ kind: z.literal('other'), url: text }),
})
