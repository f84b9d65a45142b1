import { z } from 'zod'
import { notePatchSchema } from './notePayloads'
import { upsertOf } from './operation'
import { thingPatchSchema } from './thingPayloads'

/** Ticks or unticks tasks together with their checklist boxes in notes. Applied as a whole or not at all. */
export const taskActionPayloadSchema = z.object({
  /** Determines the day on which a repeating task was done. */
  zone: z.string().optional(),
  operations: z.array(
    z.discriminatedUnion('entity', [
      upsertOf('entity', thingPatchSchema),
      upsertOf('item', notePatchSchema),
    ]),
  ),
})

export type TaskActionPayload = z.infer<typeof taskActionPayloadSchema>
