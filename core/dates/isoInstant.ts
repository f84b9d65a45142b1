import { DateTime } from 'luxon'

const STORED_FORM = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3,}Z$/

/**
 * Milliseconds of an ISO-8601 text, or null when it is none. Text without an offset is
 * a wall time of `zone`.
 */
export function isoInstant(text: string, zone: string): number | null {
  return inStoredForm(text) ?? inAnyForm(text, zone)
}

/** Milliseconds of a time that says its offset, as all stored ones do; one without is in UTC. */
export function storedInstant(text: string): number | null {
  return isoInstant(text, 'UTC')
}

/** Calendars read thousands of stored times, for which the full reader is too slow. */
function inStoredForm(text: string): number | null {
  if (!STORED_FORM.test(text)) return null
  const clock = text.slice(0, 23)
  const time = new Date(`${clock}Z`)
  // The 30th of February goes on in March, and on phones the 13th month in January.
  const isReal = !Number.isNaN(time.getTime()) && time.toISOString().startsWith(clock)
  return isReal ? time.getTime() : null
}

function inAnyForm(text: string, zone: string): number | null {
  const time = DateTime.fromISO(text, { zone })
  return time.isValid ? time.toMillis() : null
}
