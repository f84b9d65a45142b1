import { z } from 'zod'
import { defineThingKind } from './defineThingKind'

export const topic = defineThingKind({
  wording: { one: 'a topic', many: 'Topics', label: 'Topic' },
  removalTextByState: {},
  filters: [],
  picture: null,
  page: null,
  attributes: z.looseObject({ kind: z.literal('topic') }),
})
