import { fendleIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { lineFields, unfinishedLineStore } from '../notes/unfinishedLineStore'

const day = z.string()
const spanSchema = z.union([
  z.object({ startDay: day, startMinute: z.null(), endDay: day, endMinute: z.null() }),
  z.object({ startDay: day, startMinute: z.number(), endDay: day, endMinute: z.number() }),
])

const unfinishedEventSchema = z.object({
  ...lineFields,
  /**
   * The time that the person picked. `over` is the time phrase that the text contained then, such as "at 8", or empty.
   * If the person types a different time later, the typed time applies.
   */
  picked: z.object({ span: spanSchema, over: z.string() }).nullable(),
  placeId: thingIdSchema.nullable(),
  // Undefined means the person's usual choice.
  fendleId: fendleIdSchema.nullable().optional(),
  calendarId: z.string().nullable().optional(),
})

/** An event that the person has typed but not added yet. */
export type UnfinishedEvent = z.infer<typeof unfinishedEventSchema>

export const unfinishedEventStore = unfinishedLineStore('event', unfinishedEventSchema)
