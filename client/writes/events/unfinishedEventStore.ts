import { fendleIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { unfinishedLine } from '../notes/unfinishedLine'

const day = z.string()
const spanSchema = z.union([
  z.object({ startDay: day, startMinute: z.null(), endDay: day, endMinute: z.null() }),
  z.object({ startDay: day, startMinute: z.number(), endDay: day, endMinute: z.number() }),
])

const unfinishedEventSchema = z.object({
  /** Never contains line breaks. */
  text: z.string(),
  /** Phrases that look like a date or time but that the person marked as ordinary text. */
  dropped: z.array(z.string()).readonly(),
  /** The time that the person picked, and the text with a different time that it replaces. */
  picked: z.object({ span: spanSchema, over: z.string() }).nullable(),
  placeId: thingIdSchema.nullable(),
  // Undefined means the person's usual choice.
  fendleId: fendleIdSchema.nullable().optional(),
  calendarId: z.string().nullable().optional(),
})

export type UnfinishedEvent = z.infer<typeof unfinishedEventSchema>

export const unfinishedEventStore = unfinishedLine('event', unfinishedEventSchema)
