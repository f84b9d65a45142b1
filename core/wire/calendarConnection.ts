import { z } from 'zod'
import type { ThingId } from '../ids/recordId'
import { parsedJson } from '../values/parsedJson'
import { timestampSchema } from './timestamp'

const calendarEntrySchema = z.looseObject({
  name: z.string(),
  colour: z.string(),
  shown: z.boolean(),
  readOnly: z.boolean(),
  type: z.string(),
  /** The phone no longer lists this calendar. */
  gone: z.boolean(),
  /** The calendar's account. Missing in entries from older builds. */
  source: z.string().nullable().optional(),
  shownBeforeGone: z.boolean().optional(),
})

export type CalendarEntry = z.infer<typeof calendarEntrySchema>

export const connectionSettingsSchema = z.object({
  calendars: z.record(z.string(), calendarEntrySchema),
  /** Whether deleting an event in Fendles also deletes it from the phone's calendar. */
  deleteThere: z.enum(['ask', 'always', 'never']),
  /** The phone calendar that new events are copied to by default. */
  alsoSendTo: z.string().nullable(),
  firstReadAt: timestampSchema.nullable(),
})

export type ConnectionSettings = z.infer<typeof connectionSettingsSchema>

export function defaultConnectionSettings(): ConnectionSettings {
  return { calendars: {}, deleteThere: 'ask', alsoSendTo: null, firstReadAt: null }
}

/** Missing settings get their defaults. If any setting is invalid, all get their defaults. */
export function connectionSettingsOf(stored: string | null): ConnectionSettings {
  const given = connectionSettingsSchema.partial().safeParse(parsedJson(stored))
  return { ...defaultConnectionSettings(), ...given.data }
}

/** A placeholder for an event's id on the phone, until the phone has created the event. */
export function pendingExternalId(eventId: ThingId): string {
  return `pending:${eventId}`
}
