import { z } from 'zod'
import { defineThingKind } from './defineThingKind'

export const task = defineThingKind({
  wording: { one: 'a task', many: 'Tasks', label: 'Task' },
  removalTextByState: { open: null, done: null },
  filters: [],
  picture: null,
  page: null,
  attributes: z.looseObject({ kind: z.literal('task') }),
})
