import { z } from 'zod'
import { defineThingKind } from './defineThingKind'

export const org = defineThingKind({
  wording: { one: 'an organisation', many: 'Organisations', label: 'Organisation' },
  removalTextByState: {},
  filters: [],
  picture: null,
  page: null,
  attributes: z.looseObject({ kind: z.literal('org') }),
})
