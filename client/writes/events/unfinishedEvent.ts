import { fendleIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { unfinishedLine } from '../notes/unfinishedLine'

const day = z.string()
const spanSchema = z.union([
  z.object({ startDay: day, startMinute: z.null(), endDay: day, endMinute: z.null() }),
  z.object({ startDay: day, startMinute: z.number(), endDay: day, endMinute: z.number() }),
])

const unfinishedEventSchema = z.object({
  /** Always one line. */
  text: z.string(),
  /** Words that would say when, had the person not said that they don't. */
  dropped: z.array(z.string()).readonly(),
  /** The time that the person picked, and the words that said another one until then. */
  picked: z.object({ span: spanSchema, over: z.string() }).nullable(),
  placeId: thingIdSchema.nullable(),
  // The person's usual choice, as long as they make no other.
  fendleId: fendleIdSchema.nullable().optional(),
  calendarId: z.string().nullable().optional(),
})

export type UnfinishedEvent = z.infer<typeof unfinishedEventSchema>

export const unfinishedEvent = unfinishedLine('event', unfinishedEventSchema)
