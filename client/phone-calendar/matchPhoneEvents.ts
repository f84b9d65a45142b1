import { DAY_MS } from '@fendles/core/dates/zones'
import { normalizeFields } from '@fendles/core/events/phone-calendar/calendarFields'
import { fieldsOnPhone } from '@fendles/core/events/phone-calendar/movedSeries'
import {
  looseKeyOf,
  type PairPlan,
  planWindow,
  type WindowPlan,
} from '@fendles/core/events/phone-calendar/planWindow'
import { addToGroup } from '@fendles/core/values/addToGroup'
import { matchChangedOccurrences } from './changedOccurrences'
import {
  afterSending,
  type FoundPlan,
  type LinkedPlan,
  planOfPhoneEvent,
  withKnownAddress,
  withKnownSeries,
} from './linkPlans'
import { otherExternalIdOf, phoneRefOf } from './phoneFields'
import { forEachBatch, type PhoneReading } from './phoneReading'
import { writeReadingFacts } from './readingFacts'

/**
 * Phones can be set to keep only the last weeks of a calendar, so missing events older than this don't count as
 * deleted.
 */
const MAX_PAST_EVENT_AGE_MS = 14 * DAY_MS
/** An event must be missing from the phone for this long before it is deleted here too. */
const MIN_MISSING_MS = 600_000
/**
 * If at least this many events, and half of all, go missing at once, the phone has probably lost access for a
 * while.
 */
const MIN_MANY_MISSING = 20
const MIN_MANY_MISSING_SHARE = 0.5
/** If that many go missing at once, they must be missing for this long before they are deleted here. */
const MIN_MANY_MISSING_MS = DAY_MS

export type Pair = PairPlan<LinkedPlan, FoundPlan>
type Plan = WindowPlan<LinkedPlan, FoundPlan>

/**
 * Pairs events first by id, then by equal content, because a new phone has other ids for all events. Only the
 * remaining events need a full comparison.
 */
export async function matchPhoneEvents(
  reading: PhoneReading,
  expected: readonly LinkedPlan[],
  found: ReadonlyMap<string, FoundPlan>,
): Promise<Plan> {
  const plans: Plan[] = []
  const free = new Set(found.values())
  const unmatched: LinkedPlan[] = []
  const marked = new Map([...found.values()].map((event) => [event.linkId, event]))
  const eventOf = ({ linkId, externalId }: LinkedPlan) =>
    found.get(externalId) ??
    marked.get(linkId) ??
    found.get(otherExternalIdOf(externalId, reading.zone) ?? '')
  await forEachBatch(reading, expected, (part) => {
    const pairs = part.flatMap((link) => {
      const event = eventOf(link)
      if (event && free.delete(event))
        return [pairOf(reading, link, { ...event, linkId: link.linkId })]
      unmatched.push(link)
      return []
    })
    const links = pairs.map(({ link }) => link)
    const phoneEvents = pairs.map(({ event }) => event)
    plans.push(planWindow(links, phoneEvents))
  })
  if (unmatched.length === 0) return joined(plans, [...free])

  const byContent = new Map<string, FoundPlan[]>()
  await forEachBatch(reading, [...free], (part) => {
    for (const event of part) {
      addToGroup(byContent, looseKeyOf(event.calendarId, event.fields), event)
    }
  })
  const lost: LinkedPlan[] = []
  await forEachBatch(reading, unmatched, (part) => {
    const similar = part.flatMap(
      (link) => byContent.get(looseKeyOf(link.calendarId, fieldsOnPhone(link))) ?? [],
    )
    const phoneEvents = [...new Set(similar)].filter((event) => free.has(event))
    const plan = planWindow(part, phoneEvents)
    for (const event of phoneEvents) free.delete(event)
    for (const event of plan.unknown) free.add(event)
    lost.push(...plan.vanished)
    plans.push({ ...plan, vanished: [] })
  })
  if (lost.length === 0) return joined(plans, [...free])
  const changed = matchChangedOccurrences(lost, [...free], reading.zone)
  // If an event has a new id and its location, link or length has changed too, its name and start identify it.
  const matched = new Set(changed.values())
  for (const link of lost) {
    if (link.libraryDeletedAt !== null || matched.has(link.linkId)) continue
    const alike = byContent.get(looseKeyOf(link.calendarId, fieldsOnPhone(link))) ?? []
    const event = alike.find((one) => free.has(one) && !changed.has(one))
    if (event) changed.set(event, link.linkId)
  }
  const phoneEvents = [...free].map((event) => ({
    ...event,
    linkId: changed.get(event) ?? event.linkId,
  }))
  const last = planWindow(lost, phoneEvents)
  return joined([...plans, last], last.unknown)
}

function pairOf({ facts }: PhoneReading, link: LinkedPlan, found: FoundPlan) {
  const event = withKnownSeries(withKnownAddress(found, link), link)
  return { link: afterSending(link, event, facts.sending ?? {}), event }
}

function joined(plans: readonly Plan[], unknown: FoundPlan[]): Plan {
  return {
    pairs: plans.flatMap(({ pairs }) =>
      pairs.map((pair) => ({ ...pair, phoneEvent: withKnownSeries(pair.phoneEvent, pair.link) })),
    ),
    toCreate: plans.flatMap(({ toCreate }) => toCreate),
    toDelete: plans.flatMap(({ toDelete }) => toDelete),
    vanished: plans.flatMap(({ vanished }) => vanished),
    unknown,
  }
}

/**
 * Looks up events that the phone didn't list, because they may have been moved far away. `goneLinkIds` contains the
 * events that have been missing for long enough to be deleted here.
 */
export async function lookUpVanished(
  reading: PhoneReading,
  vanished: readonly LinkedPlan[],
  expected: readonly LinkedPlan[],
): Promise<Pick<Plan, 'pairs' | 'toDelete'> & { goneLinkIds: string[] }> {
  const { library, phone, facts, now, check, fail } = reading
  const pairs: Pair[] = []
  const toDelete: Plan['toDelete'] = []
  const missingLinks: LinkedPlan[] = []
  for (const link of vanished) {
    if (link.isCalendarGone) continue
    if (link.span && link.span.end < now() - MAX_PAST_EVENT_AGE_MS) continue
    await check()
    const ref = phoneRefOf(link, normalizeFields(fieldsOnPhone(link)))
    const event = ref && (await phone.findEvent(ref))
    if (!event) {
      missingLinks.push(link)
      continue
    }
    const pair = pairOf(reading, link, planOfPhoneEvent(event, now()))
    const plan = planWindow([pair.link], [pair.event])
    pairs.push(...plan.pairs)
    toDelete.push(...plan.toDelete)
    // An event that can't be matched, for example because it now repeats, counts as missing.
    missingLinks.push(...plan.vanished)
  }

  const isInLibrary = ({ libraryDeletedAt }: LinkedPlan) => libraryDeletedAt === null
  const all = expected.filter(
    (link) => !link.isPending && !link.isCalendarGone && isInLibrary(link),
  )
  const areMany = isManyOf(missingLinks.filter(isInLibrary), all)
  // Links of events that were deleted in the library stay for a while too. Without its link, an
  // event that reappeared on the phone would be imported again.
  const goneLinkIds: string[] = []
  const stillMissing: Record<string, string> = {}
  for (const { linkId } of missingLinks) {
    const since = facts.missing?.[linkId]
    const missedMs = since === undefined ? 0 : now() - Date.parse(since)
    if (missedMs >= (areMany ? MIN_MANY_MISSING_MS : MIN_MISSING_MS)) goneLinkIds.push(linkId)
    // If the clock was set back, the wait starts again.
    const isKnown = since !== undefined && missedMs >= 0
    stillMissing[linkId] = isKnown ? since : new Date(now()).toISOString()
  }
  if (areMany && goneLinkIds.length < missingLinks.length) fail('guarded')
  await writeReadingFacts(library.db, { missing: missingLinks.length > 0 ? stillMissing : null })
  return { pairs, toDelete, goneLinkIds }
}

/**
 * Whether suspiciously many events are missing. If only the occurrences of one series are missing,
 * someone simply deleted that series.
 */
function isManyOf(gone: readonly LinkedPlan[], all: readonly LinkedPlan[]): boolean {
  const events = new Set(gone.map(({ seriesId, linkId }) => seriesId ?? linkId))
  const isOneSeries = events.size === 1 && gone.length < all.length
  return (
    gone.length >= Math.max(MIN_MANY_MISSING, all.length * MIN_MANY_MISSING_SHARE) && !isOneSeries
  )
}
