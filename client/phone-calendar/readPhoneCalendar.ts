import { dayKeyInZone } from '@fendles/core/dates/zones'
import {
  baseAfterSending,
  fieldsToSend,
} from '@fendles/core/events/phone-calendar/calendarFieldMerge'
import {
  fieldsSpan,
  isEmptyBase,
  normalizeFields,
  SYNCED_FIELDS,
  type SyncedFields,
  sameKeyValue,
  spanOverlaps,
} from '@fendles/core/events/phone-calendar/calendarFields'
import { fieldsOnPhone } from '@fendles/core/events/phone-calendar/movedSeries'
import {
  looseKeyOf,
  type PairPlan,
  planWindow,
  type WindowPlan,
} from '@fendles/core/events/phone-calendar/planWindow'
import { addToGroup } from '@fendles/core/values/addToGroup'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { linkedEvents, linkedEventsById, unresolvedExternalIds } from '../reads/phoneLinks'
import {
  changePhoneCalendar,
  phoneCalendar,
  savePhoneReading,
} from '../writes/events/phoneCalendar'
import {
  addPhoneEvents,
  mergePhoneEvents,
  type PhoneMerge,
  removeVanishedEvents,
} from '../writes/events/phoneEvents'
import type { WriteContext } from '../writes/runWrite'
import type { WritableLibrary } from '../writes/writableLibrary'
import { applySeriesEdits } from './applySeriesEdits'
import { calendarIdsInSettings, shownCalendarIds, withListedCalendars } from './calendarList'
import {
  afterSending,
  type FoundPlan,
  isPendingKey,
  type LinkedPlan,
  planOfLink,
  planOfPhoneEvent,
  withKnownAddress,
} from './linkPlans'
import { type PhoneCalendar, PhoneCalendarError, type PhoneEvent } from './phoneCalendarPort'
import {
  externalIdOf,
  newPhoneEvent,
  otherExternalIdOf,
  phoneFieldsOf,
  phoneRefOf,
} from './phoneFields'
import { readGuests } from './readGuests'
import {
  type ReadingFacts,
  type ReadingFailure,
  type ReadingProgress,
  readReadingFacts,
  THIS_RUN,
  writeReadingFacts,
  writeReadingFactsIn,
} from './readingFacts'
import { failureWording } from './readingWording'
import { periodsOfSpan, type ReadWindow, windowsToRead } from './windowsToRead'
import { withKnownIds } from './withKnownIds'
import { writeInBatches } from './writeInBatches'

/** How long to work before letting the screen draw. */
const MAX_BATCH_MS = 8
const ITEMS_PER_BATCH = 50
/**
 * Phones can be set to keep only the last weeks of a calendar, so missing events older than this don't count as
 * deleted.
 */
const MAX_PAST_EVENT_AGE_MS = 14 * 86_400_000
/**
 * How far before and after today to search for events whose creation was interrupted. Phones list at most four years at
 * once.
 */
const MAX_LIST_RANGE_MS = 700 * 86_400_000
/** An event must be missing from the phone for this long before it is deleted here too. */
const MIN_MISSING_MS = 600_000
/**
 * If at least this many events, and half of all, go missing at once, the phone has probably lost access for a
 * while.
 */
const MIN_MANY_MISSING = 20
const MIN_MANY_MISSING_SHARE = 0.5
/** If that many go missing at once, they must be missing for this long before they are deleted here. */
const MIN_MANY_MISSING_MS = 86_400_000
const MIN_PROGRESS_INTERVAL_MS = 400
const MIN_EVENTS_FOR_PROGRESS = 100

export type ReadingPorts = {
  library: WritableLibrary
  phone: PhoneCalendar
  now: () => number
  /** The phone's current time zone, used for everything in its calendar. */
  zone: () => string
  /** Lets the screen draw. */
  pause: () => Promise<void>
  /** Whether this phone is still the one that reads the calendar. */
  mayRead: () => Promise<boolean>
}

class ReadingCalledOffError extends Error {
  override name = 'ReadingCalledOffError'
}

class ReadingFailedError extends Error {
  override name = 'ReadingFailedError'
  readonly reason: ReadingFailure['reason']

  constructor(reason: ReadingFailure['reason'], detail: string) {
    super(detail)
    this.reason = reason
  }
}

/**
 * Syncs the phone's calendar with the library, in both directions. Reads the half-years around today, those that
 * contain `days`, and those with changes that the phone doesn't have yet. If the app is killed at any point, the next
 * reading detects what was done. The result is stored in the reading's facts.
 */
export async function readPhoneCalendar(
  ports: ReadingPorts,
  days: Iterable<string>,
): Promise<void> {
  const { library, now } = ports
  const connection = await phoneCalendar(library.db)
  if (!connection || !(await ports.mayRead())) return
  const startedAt = new Date(now()).toISOString()
  const progress: ReadingProgress = { run: THIS_RUN, count: null, saving: null }
  await writeReadingFacts(library.db, { startedAt, progress })
  let failure: ReadingFailure | null
  let isComplete = true
  try {
    failure = await createReading(ports, connection.id, progress).run(days)
  } catch (error) {
    if (error instanceof ReadingCalledOffError || !(await ports.mayRead())) {
      return writeReadingFacts(library.db, { progress: null, unwritten: null })
    }
    failure = failureOf(error, now())
    isComplete = false
  }
  const finishedAt = new Date(now()).toISOString()
  // Nobody can add events to the calendar until `savePhoneReading` has saved the first reading. The
  // facts come last, because once they are written, an interrupted reading isn't repeated.
  await library.write(savePhoneReading, {
    status: failure ? 'error' : 'active',
    detail: failureWording(failure)?.text ?? null,
    readAt: isComplete ? finishedAt : null,
  })
  await writeReadingFacts(library.db, {
    progress: null,
    failure,
    ...(isComplete && { finishedAt, unwritten: null }),
  })
}

function createReading(
  { library, phone: rawPhone, now, zone: readZone, pause, mayRead }: ReadingPorts,
  connectionId: string,
  progress: ReadingProgress,
) {
  const { db } = library
  const zone = readZone()
  let phone = rawPhone
  let calendars: ConnectionSettings['calendars'] = {}
  let facts: ReadingFacts = {}
  let sending: NonNullable<ReadingFacts['sending']> = {}
  let failure: ReadingFailure | null = null

  const fail = (reason: ReadingFailure['reason'], detail: string | null = null) => {
    failure ??= { at: new Date(now()).toISOString(), reason, detail }
  }

  async function check(): Promise<void> {
    if (!(await mayRead())) throw new ReadingCalledOffError()
  }

  async function forEachBatch<Item>(items: readonly Item[], work: (part: readonly Item[]) => void) {
    let startedAt = performance.now()
    for (let start = 0; start < items.length; start += ITEMS_PER_BATCH) {
      work(items.slice(start, start + ITEMS_PER_BATCH))
      if (performance.now() - startedAt < MAX_BATCH_MS) continue
      await pause()
      startedAt = performance.now()
    }
  }

  async function run(days: Iterable<string>): Promise<ReadingFailure | null> {
    await updateCalendars()
    const narrowed = await applySeriesEdits({ library, phone, calendars, zone, now: now(), check })
    if (narrowed > 0) fail('write', 'whole_series')
    facts = await readReadingFacts(db)
    sending = facts.sending ?? {}

    const { links, otherIds } = await readLinks()
    const waiting = links
      .filter(waitsForPhone)
      .flatMap(({ span }) => (span ? [dayKeyInZone(span.start, zone)] : []))
    const windows = windowsToRead(dayKeyInZone(now(), zone), [...days, ...waiting], zone)
    const read = new Set(facts.periodsRead)
    const unwritten = [...windows.keys()].filter((key) => !read.has(key))
    await writeReadingFacts(db, { unwritten: unwritten.length > 0 ? unwritten : null })

    const phoneEvents = await listEvents([...windows.values()])
    await findInterruptedCreations(links, phoneEvents)
    const expected = links.filter(
      (link) => phoneEvents.has(link.externalId) || isInWindows(link, [...windows.values()]),
    )
    const plan = await planReading(expected, phoneEvents)
    const lookedUp = await lookUpVanished(plan.vanished, expected)

    for (const link of plan.toCreate) await create(link)
    for (const { link, store } of [...plan.toDelete, ...lookedUp.toDelete]) {
      await deleteOnPhone(link, store)
    }
    const merges: PhoneMerge[] = []
    for (const pair of [...plan.pairs, ...lookedUp.pairs]) merges.push(...(await send(pair)))
    const fresh = plan.unknown.filter(
      ({ externalId, calendarId }) => !otherIds.has(externalId) && isShown(calendarId),
    )
    await save(merges, fresh, unwritten)
    for (const { event } of phoneEvents.values()) await removeMark(event)
    if (lookedUp.goneLinkIds.length > 0) {
      await writeInBatches(lookedUp.goneLinkIds, {
        write: (linkIds) => library.write(removeVanishedEvents, linkIds),
        pause,
        before: check,
      })
    }
    await readGuests({ library, phone, connectionId, phoneEvents, zone, now: now(), pause, check })
    await writeReadingFacts(db, {
      sending: null,
      periodsRead: [...new Set([...read, ...windows.keys()])].sort(),
    })
    return failure
  }

  const isShown = (calendarId: string) => {
    const calendar = calendars[calendarId]
    return calendar?.shown === true && !calendar.gone
  }

  async function updateCalendars(): Promise<void> {
    const listed = await rawPhone.listCalendars()
    const settings = await library.write(changePhoneCalendar, (stored) => {
      const next = withListedCalendars(stored.calendars, listed)
      // A phone that lists no calendars at all isn't ready yet.
      const isChanged = next !== stored.calendars && listed.length > 0
      return isChanged ? { ...stored, calendars: next } : null
    })
    if (!settings) throw new ReadingCalledOffError()
    calendars = settings.calendars
    if (listed.length === 0 && Object.keys(calendars).length > 0) {
      throw new ReadingFailedError('store', 'no_calendars')
    }
    phone = withKnownIds(rawPhone, calendarIdsInSettings(calendars, listed))
  }

  /** `otherIds`: phone events whose library event has no time or isn't downloaded yet. */
  async function readLinks() {
    const connected = { connectionId, calendarIds: Object.keys(calendars) }
    const linked = await linkedEvents(db, connected)
    const otherIds = new Set(await unresolvedExternalIds(db, connected))
    const links: LinkedPlan[] = []
    await forEachBatch(linked, (part) => {
      for (const one of part) {
        const plan = planOfLink(one, { calendars, sending, zone })
        if (plan) links.push(plan)
        else if (one.link.externalId !== null) otherIds.add(one.link.externalId)
      }
    })
    return { links, otherIds }
  }

  async function listEvents(windows: readonly ReadWindow[]): Promise<Map<string, FoundPlan>> {
    const phoneEvents = new Map<string, FoundPlan>()
    const calendarIds = shownCalendarIds(calendars)
    if (calendarIds.length === 0) return phoneEvents
    for (const { from, to } of windows) {
      await check()
      const range = { from: new Date(from).toISOString(), to: new Date(to).toISOString() }
      const events = await phone.listEvents({ calendarIds, ...range })
      await forEachBatch(events, (part) => {
        for (const event of part) {
          const externalId = externalIdOf(event)
          if (!phoneEvents.has(externalId))
            phoneEvents.set(externalId, planOfPhoneEvent(event, now()))
        }
      })
      progress.count = phoneEvents.size
      await writeReadingFacts(db, { progress })
    }
    return phoneEvents
  }

  /**
   * Finds events that the app was creating when it was killed. They may have been moved since, so this lists the
   * longest possible period.
   */
  async function findInterruptedCreations(
    links: readonly LinkedPlan[],
    phoneEvents: Map<string, FoundPlan>,
  ) {
    const marks = new Set([...phoneEvents.values()].map(({ linkId }) => linkId))
    const tried = links.filter(({ isPending, linkId }) => isPending && sending[linkId])
    const lost = new Set(tried.map(({ linkId }) => linkId).filter((linkId) => !marks.has(linkId)))
    if (lost.size === 0) return
    const calendarIds = Object.keys(calendars).filter((id) => !calendars[id]?.gone)
    const from = new Date(now() - MAX_LIST_RANGE_MS).toISOString()
    const to = new Date(now() + MAX_LIST_RANGE_MS).toISOString()
    for (const event of await phone.listEvents({ calendarIds, from, to })) {
      if (event.mark === null || !lost.delete(event.mark)) continue
      phoneEvents.set(externalIdOf(event), planOfPhoneEvent(event, now()))
    }
  }

  /**
   * Pairs events first by id, then by equal content, because a new phone has other ids for all events. Only the
   * remaining events need a full comparison.
   */
  async function planReading(
    expected: readonly LinkedPlan[],
    found: ReadonlyMap<string, FoundPlan>,
  ) {
    const plans: Plan[] = []
    const free = new Set(found.values())
    const unmatched: LinkedPlan[] = []
    const marked = new Map([...found.values()].map((event) => [event.linkId, event]))
    const eventOf = ({ linkId, externalId }: LinkedPlan) =>
      found.get(externalId) ??
      marked.get(linkId) ??
      found.get(otherExternalIdOf(externalId, zone) ?? '')
    await forEachBatch(expected, (part) => {
      const pairs = part.flatMap((link) => {
        const event = eventOf(link)
        if (event && free.delete(event)) return [pairOf(link, { ...event, linkId: link.linkId })]
        unmatched.push(link)
        return []
      })
      const links = pairs.map(({ link }) => link)
      const storeEvents = pairs.map(({ event }) => event)
      plans.push(planWindow({ links, storeEvents, isPendingKey }))
    })
    if (unmatched.length === 0) return joined(plans, [...free])

    const byContent = new Map<string, FoundPlan[]>()
    await forEachBatch([...free], (part) => {
      for (const event of part) {
        addToGroup(byContent, looseKeyOf(event.calendarId, event.fields), event)
      }
    })
    const lost: LinkedPlan[] = []
    await forEachBatch(unmatched, (part) => {
      const similar = part.flatMap(
        (link) => byContent.get(looseKeyOf(link.calendarId, fieldsOnPhone(link))) ?? [],
      )
      const storeEvents = [...new Set(similar)].filter((event) => free.has(event))
      const plan = planWindow({ links: part, storeEvents, isPendingKey })
      for (const event of storeEvents) free.delete(event)
      for (const event of plan.unknown) free.add(event)
      lost.push(...plan.vanished)
      plans.push({ ...plan, vanished: [] })
    })
    if (lost.length === 0) return joined(plans, [...free])
    const last = planWindow({ links: lost, storeEvents: [...free], isPendingKey })
    return joined([...plans, last], last.unknown)
  }

  const pairOf = (link: LinkedPlan, found: FoundPlan) => {
    const event = withKnownAddress(found, link)
    return { link: afterSending(link, event, sending), event }
  }

  /**
   * Looks up events that the phone didn't list, because they may have been moved far away. `goneLinkIds` contains the
   * events that have been missing for long enough to be deleted here.
   */
  async function lookUpVanished(vanished: readonly LinkedPlan[], expected: readonly LinkedPlan[]) {
    const pairs: Pair[] = []
    const toDelete: { link: LinkedPlan; store: FoundPlan }[] = []
    const missingLinks: LinkedPlan[] = []
    for (const link of vanished) {
      if (link.span && link.span.end < now() - MAX_PAST_EVENT_AGE_MS) continue
      await check()
      const ref = phoneRefOf(link, normalizeFields(fieldsOnPhone(link)))
      const event = ref && (await phone.findEvent(ref))
      if (!event) {
        missingLinks.push(link)
        continue
      }
      const pair = pairOf(link, planOfPhoneEvent(event, now()))
      const plan = planWindow({ links: [pair.link], storeEvents: [pair.event], isPendingKey })
      pairs.push(...plan.pairs)
      toDelete.push(...plan.toDelete)
      // An event that can't be matched, for example because it now repeats, counts as missing.
      missingLinks.push(...plan.vanished)
    }

    const isInLibrary = ({ libraryDeletedAt }: LinkedPlan) => libraryDeletedAt === null
    const all = expected.filter((link) => !link.isPending && isInLibrary(link))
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
    await writeReadingFacts(db, { missing: missingLinks.length > 0 ? stillMissing : null })
    return { pairs, toDelete, goneLinkIds }
  }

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
    if (!event || !isShown(link.calendarId) || link.readOnly) return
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

  /** Sends changes from the library to the phone. Returns what still has to be written to the library, if anything. */
  async function send(pair: Pair): Promise<PhoneMerge[]> {
    const { link, store, toStore, next } = pair
    // An event that was matched by its content has no base yet, so the library's version serves as one.
    const wasAdopted = link.isPending && isEmptyBase(link.base)
    const base = (wasAdopted ? link.libraryFields : link.base) ?? {}
    const merge = mergeOf(link, store, { phone: store.fields, base })
    // Changes to a newly matched event (`isPending`) are sent in the next reading, once its link is
    // saved. Before that, an event in `sending` would look like an interrupted creation.
    const isHeld =
      link.isPending || link.readOnly || link.waitsForSeries || !isShown(store.calendarId)
    if (Object.keys(toStore).length === 0 || isHeld) return [merge]
    const sent = fieldsToSend(pair)
    await recordSending(link.linkId, sent)
    const isAccepted = await tryChange(async () => {
      const changed = await phone.updateEvent(store.event, phoneFieldsOf(toStore, next), 'this')
      const sides = { phone: next, base: baseAfterSending(base, sent, next), isSent: true }
      await settleSent(mergeOf(link, planOfPhoneEvent(changed, now()), sides))
    })
    return isAccepted ? [] : [merge]
  }

  function mergeOf(
    { linkId, readOnly }: LinkedPlan,
    { calendarId, externalId, seriesId, modifiedAt }: FoundPlan,
    sides: Pick<PhoneMerge, 'phone' | 'base' | 'isSent'>,
  ): PhoneMerge {
    const copy = { calendarId, externalId, seriesId, readOnly }
    return { linkId, modifiedAt, copy, ...sides }
  }

  /**
   * Saves changed and new events. Marks each half-year as read as soon as all its events are saved, so that its days
   * can show them.
   */
  async function save(
    merges: readonly PhoneMerge[],
    fresh: readonly FoundPlan[],
    unwritten: readonly string[],
  ): Promise<void> {
    const total = merges.length + fresh.length
    let done = 0
    let recordedAt = Number.NEGATIVE_INFINITY
    let recordedSize = unwritten.length
    /** How many new events of each half-year still have to be saved. */
    const unsaved = new Map<string, number>()
    const periodsOf = new Map<FoundPlan, string[]>()
    await forEachBatch(fresh, (part) => {
      for (const found of part) {
        const periods = periodsOfEvent(found).filter((key) => unwritten.includes(key))
        periodsOf.set(found, periods)
        for (const key of periods) unsaved.set(key, (unsaved.get(key) ?? 0) + 1)
      }
    })

    /** Runs in the transaction that saves the events, because a separate one would have to wait for the database. */
    async function recordProgress(
      { tx }: WriteContext,
      count: number,
      saved: readonly FoundPlan[],
    ) {
      done += count
      for (const key of saved.flatMap((found) => periodsOf.get(found) ?? [])) {
        const n = (unsaved.get(key) ?? 1) - 1
        if (n > 0) unsaved.set(key, n)
        else unsaved.delete(key)
      }
      const isDue = performance.now() - recordedAt >= MIN_PROGRESS_INTERVAL_MS || done === total
      const isLong = total >= MIN_EVENTS_FOR_PROGRESS && isDue
      if (!isLong && unsaved.size === recordedSize) return
      if (isLong) {
        recordedAt = performance.now()
        progress.saving = { done, total }
      }
      recordedSize = unsaved.size
      const written = unwritten.filter((key) => !unsaved.has(key))
      await writeReadingFactsIn(tx, {
        progress,
        unwritten: recordedSize > 0 ? [...unsaved.keys()] : null,
        periodsRead: [...(facts.periodsRead ?? []), ...written].sort(),
      })
    }

    await writeInBatches(merges, {
      write: (slice) =>
        library.write(async (ctx: WriteContext) => {
          await mergePhoneEvents(ctx, { merges: slice, zone })
          await recordProgress(ctx, slice.length, [])
        }),
      pause,
      before: check,
    })
    await writeInBatches(fresh, {
      write(slice) {
        const newEvents = slice.map(({ calendarId, externalId, seriesId, fields }) => {
          const readOnly = calendars[calendarId]?.readOnly ?? false
          return { copy: { calendarId, externalId, seriesId, readOnly }, fields }
        })
        return library.write(async (ctx: WriteContext) => {
          await addPhoneEvents(ctx, { connectionId, newEvents, zone })
          await recordProgress(ctx, slice.length, slice)
        })
      },
      pause,
      before: check,
    })
  }

  function periodsOfEvent({ fields }: FoundPlan): string[] {
    const span = fieldsSpan(fields, zone)
    return span ? periodsOfSpan(span, zone) : []
  }

  return { run }
}

type Pair = PairPlan<LinkedPlan, FoundPlan>
type Plan = WindowPlan<LinkedPlan, FoundPlan>

function joined(plans: readonly Plan[], unknown: FoundPlan[]): Omit<Plan, 'unchanged'> {
  return {
    pairs: plans.flatMap(({ pairs }) => pairs),
    toCreate: plans.flatMap(({ toCreate }) => toCreate),
    toDelete: plans.flatMap(({ toDelete }) => toDelete),
    vanished: plans.flatMap(({ vanished }) => vanished),
    unknown,
  }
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

/** Whether the phone would have listed the event in these windows. */
function isInWindows({ span, isShown }: LinkedPlan, windows: readonly ReadWindow[]): boolean {
  return span !== null && isShown && windows.some((window) => spanOverlaps(span, window))
}

/** Whether the event was created, changed or deleted in the library and the phone doesn't know yet. */
function waitsForPhone(link: LinkedPlan): boolean {
  if (!link.isShown || link.readOnly) return false
  if (link.libraryDeletedAt !== null) return link.fendlesDelete === 'delete_there'
  if (link.isPending) return true
  const [current, agreed] = [normalizeFields(link.libraryFields), normalizeFields(link.base ?? {})]
  return !isEmptyBase(link.base) && SYNCED_FIELDS.some((key) => !sameKeyValue(current, agreed, key))
}

function failureOf(error: unknown, now: number): ReadingFailure {
  const at = new Date(now).toISOString()
  const detail = (error instanceof Error ? error.message : String(error)).slice(0, 300)
  if (error instanceof ReadingFailedError) return { at, reason: error.reason, detail }
  if (!(error instanceof PhoneCalendarError)) return { at, reason: 'unknown', detail }
  return { at, reason: error.kind === 'permission' ? 'permission' : 'store', detail }
}
