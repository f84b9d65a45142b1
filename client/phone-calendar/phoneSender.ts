import {
  baseAfterSending,
  fieldsToSend,
} from '@fendles/core/events/phone-calendar/calendarFieldMerge'
import {
  isEmptyBase,
  normalizeFields,
  type SyncedFields,
} from '@fendles/core/events/phone-calendar/calendarFields'
import { linkedEventsById } from '../reads/events/phoneLinks'
import {
  mergePhoneEvents,
  type PhoneMerge,
  removeVanishedEvents,
} from '../writes/events/phoneEvents'
import { isShownCalendar } from './calendarList'
import { type FoundPlan, type LinkedPlan, planOfPhoneEvent } from './linkPlans'
import type { Pair } from './matchPhoneEvents'
import { PhoneCalendarError, type PhoneEvent } from './phoneCalendarPort'
import { externalIdOf, firstLinkIn, newPhoneEvent, phoneFieldsOf } from './phoneFields'
import type { PhoneReading } from './phoneReading'
import { writeReadingFacts } from './readingFacts'

/**
 * Sends changes from the library to the phone, one after the other. Before each change, it records what it is going to
 * send, so that the next reading can find out what has arrived if the app is killed.
 */
export function phoneSender(reading: PhoneReading) {
  const { library, phone, calendars, facts, zone, now, check, fail } = reading
  const { db } = library
  let sending = facts.sending ?? {}
  /**
   * Fields of failed changes, by link. The phone may have made such a change before it reported an error, so the next
   * reading checks that.
   */
  const unconfirmed: typeof sending = {}

  async function recordSending(linkId: string, fields: Partial<SyncedFields>): Promise<void> {
    sending = { ...sending, [linkId]: fields }
    await writeReadingFacts(db, { sending })
  }

  /**
   * Saves a change that the phone has accepted. Also removes it from `sending`, which keeps later writes of `sending`
   * short.
   */
  async function settleSent(merge: PhoneMerge): Promise<void> {
    await library.write(mergePhoneEvents, { merges: [merge], zone })
    const { [merge.linkId]: _settled, ...others } = sending
    sending = others
  }

  /** Returns whether the phone accepted the change. A rejected change is retried with each reading. */
  async function tryChange(change: () => Promise<void>): Promise<boolean> {
    await check()
    try {
      await change()
      return true
    } catch (error) {
      if (!(error instanceof PhoneCalendarError) || error.kind === 'permission') throw error
      fail('write', error.message.slice(0, 300))
      return false
    }
  }

  /**
   * An event that the app creates on the phone carries a mark until the library has stored its id. If removing the mark
   * fails, the next reading tries again.
   */
  async function removeMark(event: PhoneEvent): Promise<void> {
    if (event.mark === null) return
    const [linked] = await linkedEventsById(db, [event.mark])
    if (linked?.link.externalId === externalIdOf(event))
      await phone.removeMark(event).catch(() => {})
  }

  async function create(link: LinkedPlan): Promise<void> {
    const fields = normalizeFields(link.libraryFields)
    const event = newPhoneEvent(fields)
    if (!event || !isShownCalendar(calendars[link.calendarId]) || link.readOnly) return
    await recordSending(link.linkId, fields)
    await tryChange(async () => {
      const made = await phone.createEvent(link.calendarId, event, link.linkId)
      const sides = { phone: fields, base: fields, isSent: true }
      await settleSent(mergeOf(link, planOfPhoneEvent(made, now()), sides))
      await removeMark(made)
    })
  }

  async function deleteOnPhone(link: LinkedPlan, { event }: FoundPlan): Promise<void> {
    if (link.readOnly) return
    // The person may have restored the event in the meantime.
    const [present] = await linkedEventsById(db, [link.linkId])
    const isDeleted = present !== undefined && present.event.deletedAt !== null
    if (!isDeleted || present.link.fendlesDelete !== 'delete_there') return
    await tryChange(async () => {
      await phone.deleteEvent(event)
      await library.write(removeVanishedEvents, [link.linkId])
    })
  }

  /** Returns what still has to be written to the library, if anything. */
  async function update(pair: Pair): Promise<PhoneMerge[]> {
    const { link, phoneEvent, changesForPhone, mergedFields } = pair
    // An event that was matched by its content has no base yet, so the library's version serves as one.
    const wasAdopted = link.isPending && isEmptyBase(link.base)
    const base = (wasAdopted ? link.libraryFields : link.base) ?? {}
    const merge = mergeOf(link, phoneEvent, { phone: phoneEvent.fields, base })
    // Changes to a newly matched event (`isPending`) are sent in the next reading, once its link is
    // saved. Before that, an event in `sending` would look like an interrupted creation.
    const isHeld =
      link.isPending ||
      link.readOnly ||
      link.waitsForSeries ||
      !isShownCalendar(calendars[phoneEvent.calendarId])
    if (Object.keys(changesForPhone).length === 0 || isHeld) return [merge]
    const sent = fieldsToSend(pair)
    await recordSending(link.linkId, sent)
    const isAccepted = await tryChange(async () => {
      const changes = phoneFieldsOf(changesForPhone, mergedFields)
      // Links of video calls are often only in the location. A new location mustn't remove them.
      const isLinkInLocation = firstLinkIn(phoneEvent.event.url) === null
      if (changes.location !== undefined && isLinkInLocation && mergedFields.link !== null)
        changes.url = mergedFields.link
      const changed = await phone.updateEvent(phoneEvent.event, changes, 'this')
      const newBase = baseAfterSending(base, sent, mergedFields)
      const sides = { phone: mergedFields, base: newBase, isSent: true }
      await settleSent(mergeOf(link, planOfPhoneEvent(changed, now()), sides))
    })
    if (isAccepted) return []
    unconfirmed[link.linkId] = sent
    return [merge]
  }

  return { create, deleteOnPhone, update, removeMark, unconfirmed }
}

function mergeOf(
  { linkId, readOnly }: LinkedPlan,
  { calendarId, externalId, seriesId, modifiedAt }: FoundPlan,
  sides: Pick<PhoneMerge, 'phone' | 'base' | 'isSent'>,
): PhoneMerge {
  const copy = { calendarId, externalId, seriesId, readOnly }
  return { linkId, modifiedAt, copy, ...sides }
}
