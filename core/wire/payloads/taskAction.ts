import { z } from 'zod'
import { notePatchSchema } from './notePayloads'
import { upsertOf } from './operation'
import { thingPatchSchema } from './thingPayloads'

/** Ticks of tasks with the notes whose checklist boxes turn with them: all of it lands or nothing. */
export const taskActionPayloadSchema = z.object({
  /** Where the person was: it says on which day they ticked a task that comes again. */
  zone: z.string().optional(),
  operations: z.array(
    z.discriminatedUnion('entity', [
      upsertOf('entity', thingPatchSchema),
      upsertOf('item', notePatchSchema),
    ]),
  ),
})

export type TaskActionPayload = z.infer<typeof taskActionPayloadSchema>
