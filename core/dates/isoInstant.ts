import { DateTime } from 'luxon'

const STORED_FORM = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3,}Z$/

/** Parses an ISO 8601 text into milliseconds; null if it isn't one. Text without an offset is local time in `zone`. */
export function isoInstant(text: string, zone: string): number | null {
  return inStoredForm(text) ?? inAnyForm(text, zone)
}

export function storedInstant(text: string): number | null {
  return isoInstant(text, 'UTC')
}

/** A fast path: calendars read thousands of stored times, and the full parser is too slow for that. */
function inStoredForm(text: string): number | null {
  if (!STORED_FORM.test(text)) return null
  const clock = text.slice(0, 23)
  const time = new Date(`${clock}Z`)
  // Rejects impossible dates. `Date` turns 30 February into a day in March, and on phones month 13 into January.
  const isReal = !Number.isNaN(time.getTime()) && time.toISOString().startsWith(clock)
  return isReal ? time.getTime() : null
}

function inAnyForm(text: string, zone: string): number | null {
  const time = DateTime.fromISO(text, { zone })
  return time.isValid ? time.toMillis() : null
}
