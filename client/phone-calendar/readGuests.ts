import { fieldsSpan } from '@fendles/core/events/phone-calendar/calendarFields'
import { versionsOfReadGuests } from '../reads/events/phoneLinks'
import { type GuestList, savePhoneGuests } from '../writes/events/phoneEvents'
import type { FoundPlan } from './linkPlans'
import type { PhoneReading } from './phoneReading'
import { writeInBatches } from './writeInBatches'

const MAX_EVENTS_PER_READING = 200
const MAX_GUESTS = 50

/**
 * Reads the guests of new and changed events, starting with the events closest to now. If there are too many, the next
 * reading continues.
 */
export async function readGuests(
  { library, phone, connectionId, zone, now, pause, check }: PhoneReading,
  phoneEvents: ReadonlyMap<string, FoundPlan>,
): Promise<void> {
  const distance = ({ fields }: FoundPlan) => {
    const span = fieldsSpan(fields, zone)
    return span ? Math.abs(span.start - now()) : Number.POSITIVE_INFINITY
  }
  const unread = (await versionsOfReadGuests(library.db, connectionId))
    .flatMap(({ linkId, externalId, version: lastRead }) => {
      const plan = phoneEvents.get(externalId)
      // Without a modification time, the guests are read only once.
      const version = plan?.event.modifiedAt ?? 'read'
      return plan && version !== lastRead
        ? [{ linkId, plan, version, distance: distance(plan) }]
        : []
    })
    .sort((a, b) => a.distance - b.distance)
    .slice(0, MAX_EVENTS_PER_READING)
  const lists: GuestList[] = []
  for (const { linkId, plan, version } of unread) {
    try {
      const guests = (await phone.readGuests(plan.event)).slice(0, MAX_GUESTS)
      lists.push({ linkId, version, guests })
    } catch {
      // The next reading tries again.
    }
  }
  await writeInBatches(lists, {
    write: (slice) => library.write(savePhoneGuests, slice),
    pause,
    check,
  })
}
