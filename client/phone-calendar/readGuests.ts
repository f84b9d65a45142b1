import { fieldsSpan } from '@fendles/core/events/phone-calendar/calendarFields'
import { takenVersions } from '../reads/phoneLinks'
import { type GuestList, savePhoneGuests } from '../writes/events/phoneEvents'
import type { WritableLibrary } from '../writes/writableLibrary'
import { inSlices } from './inSlices'
import type { FoundPlan } from './linkPlans'
import type { PhoneCalendar } from './phoneCalendarPort'

const LISTS_A_READING = 200
const GUESTS_KEPT = 50

type Around = {
  library: WritableLibrary
  phone: PhoneCalendar
  connectionId: string
  /** The phone's events by the names that the library has for them. */
  found: ReadonlyMap<string, FoundPlan>
  zone: string
  now: number
  rest: () => Promise<void>
  check: () => Promise<void>
}

/**
 * Reads who is invited to events that are new or have changed: the nearest first, as many as one
 * reading has time for.
 */
export async function readGuests(around: Around): Promise<void> {
  const { library, phone, connectionId, found, zone, now, rest, check } = around
  const distance = ({ fields }: FoundPlan) => {
    const span = fieldsSpan(fields, zone)
    return span ? Math.abs(span.start - now) : Number.POSITIVE_INFINITY
  }
  const unread = (await takenVersions(library.db, connectionId))
    .flatMap(({ linkId, externalId, version: taken }) => {
      const plan = found.get(externalId)
      const version = plan?.event.modifiedAt ?? 'read'
      return plan && version !== taken ? [{ linkId, plan, version, distance: distance(plan) }] : []
    })
    .sort((a, b) => a.distance - b.distance)
    .slice(0, LISTS_A_READING)
  const lists: GuestList[] = []
  for (const { linkId, plan, version } of unread) {
    try {
      const guests = (await phone.readGuests(plan.event)).slice(0, GUESTS_KEPT)
      lists.push({ linkId, version, guests })
    } catch {
      // The next reading asks again.
    }
  }
  await inSlices(lists, {
    write: (slice) => library.write(savePhoneGuests, slice),
    rest,
    before: check,
  })
}
