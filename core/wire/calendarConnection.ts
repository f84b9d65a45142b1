import { z } from 'zod'
import type { ThingId } from '../ids/recordId'
import { parsedJson } from '../values/parsedJson'
import { timestampSchema } from './timestamp'

/** A calendar of the phone, as the connection knows it. */
const calendarEntrySchema = z.looseObject({
  name: z.string(),
  colour: z.string(),
  shown: z.boolean(),
  readOnly: z.boolean(),
  type: z.string(),
  /** The phone no longer lists it. */
  gone: z.boolean(),
  /** The account that holds it; entries of older builds have none. */
  source: z.string().nullable().optional(),
  shownBeforeGone: z.boolean().optional(),
})

export type CalendarEntry = z.infer<typeof calendarEntrySchema>

export const connectionSettingsSchema = z.object({
  calendars: z.record(z.string(), calendarEntrySchema),
  /** Whether deleting an event here also deletes it in the phone's calendar. */
  deleteThere: z.enum(['ask', 'always', 'never']),
  /** The calendar that new events also go to. */
  alsoSendTo: z.string().nullable(),
  firstReadAt: timestampSchema.nullable(),
})

export type ConnectionSettings = z.infer<typeof connectionSettingsSchema>

export function defaultConnectionSettings(): ConnectionSettings {
  return { calendars: {}, deleteThere: 'ask', alsoSendTo: null, firstReadAt: null }
}

/** Settings that can't be read count as not made. */
export function connectionSettingsOf(stored: string | null): ConnectionSettings {
  const given = connectionSettingsSchema.partial().safeParse(parsedJson(stored))
  return { ...defaultConnectionSettings(), ...given.data }
}

/** The event fields that the library and the phone's calendar last agreed on. */
export function emptySyncedFields(): Record<string, unknown> {
  return {}
}

/** Stands for the phone's id of an event until the phone has made it. */
export function pendingExternalId(eventId: ThingId): string {
  return `pending:${eventId}`
}
