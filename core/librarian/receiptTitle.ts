import { dayKeyInZone } from '../dates/zones'
import type { ActPayload } from './payloadFields'
import { formatStateDate, recordedDay, recordedDayPhrase } from './recordedDay'

/** The record of a change that the Librarian has made. */
type Receipt = { summary: string; detail: ActPayload }
type Reader = {
  now: Date
  zone: string
  /** The day under which the receipt is listed, which the title needn't repeat. */
  underDay?: string
}

/** What was changed, with the day the change is about. */
export function receiptTitle({ summary, detail }: Receipt, reader: Reader): string {
  const phrase = dayPhrase(detail, reader)
  return phrase ? `${summary} · ${phrase}` : summary
}

function dayPhrase(detail: ActPayload, { now, zone, underDay }: Reader): string | null {
  const day = recordedDay(detail, zone)
  if (day) {
    return day.dueOn === underDay ? null : recordedDayPhrase(day, dayKeyInZone(now, zone))
  }
  const stateAt = detail?.stateAt
  if (typeof stateAt !== 'string') return null
  const date = formatStateDate(stateAt, { now, zone })
  return date && dayKeyInZone(stateAt, zone) !== underDay ? date : null
}
