import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import {
  isEmptyBase,
  normalizeFields,
  SYNCED_FIELDS,
  sameKeyValue,
  spanOverlaps,
} from '@fendles/core/events/phone-calendar/calendarFields'
import { linkedEvents, unresolvedExternalIds } from '../reads/events/phoneLinks'
import {
  changePhoneCalendar,
  phoneCalendar,
  savePhoneReading,
} from '../writes/events/phoneCalendar'
import { type PhoneMerge, removeVanishedEvents } from '../writes/events/phoneEvents'
import type { WritableLibrary } from '../writes/writableLibrary'
import { applySeriesEdits } from './applySeriesEdits'
import {
  calendarIdsInSettings,
  isShownCalendar,
  shownCalendarIds,
  withListedCalendars,
} from './calendarList'
import { type FoundPlan, type LinkedPlan, planOfLink, planOfPhoneEvent } from './linkPlans'
import { lookUpVanished, matchPhoneEvents } from './matchPhoneEvents'
import { type PhoneCalendar, PhoneCalendarError } from './phoneCalendarPort'
import { externalIdOf } from './phoneFields'
import { forEachBatch, type PhoneReading } from './phoneReading'
import { phoneSender } from './phoneSender'
import { readGuests } from './readGuests'
import {
  type ReadingFailure,
  type ReadingProgress,
  readReadingFacts,
  THIS_RUN,
  writeReadingFacts,
} from './readingFacts'
import { failureWording } from './readingWording'
import { savePhoneEvents } from './savePhoneEvents'
import { type ReadWindow, windowsToRead } from './windowsToRead'
import { withKnownIds } from './withKnownIds'
import { writeInBatches } from './writeInBatches'

/**
 * How far before and after today to search for events whose creation was interrupted. Phones list at most four years at
 * once.
 */
const MAX_LIST_RANGE_MS = 700 * DAY_MS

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
  await writeReadingFacts(library.db, { startedAt, progress, unsent: null })
  let failure: ReadingFailure | null
  let isComplete = true
  try {
    failure = await runReading({ connectionId: connection.id, days }, ports)
  } catch (error) {
    if (error instanceof ReadingCalledOffError || !(await ports.mayRead())) {
      return writeReadingFacts(library.db, { progress: null, unwritten: null, unsent: true })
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

async function runReading(
  { connectionId, days }: { connectionId: string; days: Iterable<string> },
  { library, phone: allPhone, now, zone: readZone, pause, mayRead }: ReadingPorts,
): Promise<ReadingFailure | null> {
  const { db } = library
  const zone = readZone()
  let failure: ReadingFailure | null = null

  function fail(reason: ReadingFailure['reason'], detail: string | null = null): void {
    failure ??= { at: new Date(now()).toISOString(), reason, detail }
  }

  async function check(): Promise<void> {
    if (!(await mayRead())) throw new ReadingCalledOffError()
  }

  const { phone, calendars } = await updateCalendars(library, allPhone)
  const narrowed = await applySeriesEdits({ library, phone, calendars, zone, now: now(), check })
  if (narrowed > 0) fail('write', 'whole_series')
  const facts = await readReadingFacts(db)
  const reading: PhoneReading = {
    library,
    phone,
    connectionId,
    calendars,
    facts,
    zone,
    now,
    pause,
    check,
    fail,
  }

  const { links, otherIds } = await readLinks(reading)
  const waiting = links
    .filter(waitsForPhone)
    .flatMap(({ span }) => (span ? [dayKeyInZone(span.start, zone)] : []))
  const windows = windowsToRead(dayKeyInZone(now(), zone), [...days, ...waiting], zone)
  const read = new Set(facts.periodsRead)
  const unwritten = [...windows.keys()].filter((key) => !read.has(key))
  await writeReadingFacts(db, { unwritten: unwritten.length > 0 ? unwritten : null })

  const phoneEvents = await listEvents(reading, [...windows.values()])
  await findInterruptedCreations(reading, links, phoneEvents)
  // If a whole calendar is gone, its events may have moved to another one.
  const expected = links.filter(
    (link) =>
      phoneEvents.has(link.externalId) ||
      ((link.isShown || link.isCalendarGone) && isInWindows(link, [...windows.values()])),
  )
  const plan = await matchPhoneEvents(reading, expected, phoneEvents)
  const lookedUp = await lookUpVanished(reading, plan.vanished, expected)

  const sender = phoneSender(reading)
  for (const link of plan.toCreate) await sender.create(link)
  for (const { link, phoneEvent } of [...plan.toDelete, ...lookedUp.toDelete]) {
    await sender.deleteOnPhone(link, phoneEvent)
  }
  const merges: PhoneMerge[] = []
  for (const pair of [...plan.pairs, ...lookedUp.pairs]) merges.push(...(await sender.update(pair)))

  const fresh = plan.unknown.filter(
    ({ externalId, calendarId }) =>
      !otherIds.has(externalId) && isShownCalendar(calendars[calendarId]),
  )
  await savePhoneEvents(reading, { merges, fresh, unwritten })
  for (const { event } of phoneEvents.values()) await sender.removeMark(event)
  await writeInBatches(lookedUp.goneLinkIds, {
    write: (linkIds) => library.write(removeVanishedEvents, linkIds),
    pause,
    check,
  })
  await readGuests(reading, phoneEvents)
  await writeReadingFacts(db, {
    sending: Object.keys(sender.unconfirmed).length > 0 ? sender.unconfirmed : null,
    periodsRead: [...new Set([...read, ...windows.keys()])].sort(),
  })
  return failure
}

async function updateCalendars(
  library: WritableLibrary,
  phone: PhoneCalendar,
): Promise<Pick<PhoneReading, 'phone' | 'calendars'>> {
  const listed = await phone.listCalendars()
  const settings = await library.write(changePhoneCalendar, (stored) => {
    const next = withListedCalendars(stored.calendars, listed)
    // A phone that lists no calendars at all isn't ready yet.
    const isChanged = next !== stored.calendars && listed.length > 0
    return isChanged ? { ...stored, calendars: next } : null
  })
  if (!settings) throw new ReadingCalledOffError()
  const { calendars } = settings
  if (listed.length === 0 && Object.keys(calendars).length > 0) {
    throw new ReadingFailedError('store', 'no_calendars')
  }
  return { calendars, phone: withKnownIds(phone, calendarIdsInSettings(calendars, listed)) }
}

/** `otherIds`: phone events whose library event has no time or isn't downloaded yet. */
async function readLinks(
  reading: PhoneReading,
): Promise<{ links: LinkedPlan[]; otherIds: Set<string> }> {
  const { library, connectionId, calendars, facts, zone } = reading
  const connected = { connectionId, calendarIds: Object.keys(calendars) }
  const linked = await linkedEvents(library.db, connected)
  const otherIds = new Set(await unresolvedExternalIds(library.db, connected))
  const links: LinkedPlan[] = []
  await forEachBatch(reading, linked, (part) => {
    for (const one of part) {
      const plan = planOfLink(one, { calendars, sending: facts.sending ?? {}, zone })
      if (plan) links.push(plan)
      else if (one.link.externalId !== null) otherIds.add(one.link.externalId)
    }
  })
  return { links, otherIds }
}

async function listEvents(
  reading: PhoneReading,
  windows: readonly ReadWindow[],
): Promise<Map<string, FoundPlan>> {
  const { library, phone, calendars, now, check } = reading
  const phoneEvents = new Map<string, FoundPlan>()
  const calendarIds = shownCalendarIds(calendars)
  if (calendarIds.length === 0) return phoneEvents
  for (const { from, to } of windows) {
    await check()
    const range = { from: new Date(from).toISOString(), to: new Date(to).toISOString() }
    const events = await phone.listEvents({ calendarIds, ...range })
    await forEachBatch(reading, events, (part) => {
      for (const event of part) {
        const externalId = externalIdOf(event)
        if (!phoneEvents.has(externalId))
          phoneEvents.set(externalId, planOfPhoneEvent(event, now()))
      }
    })
    const progress = { run: THIS_RUN, count: phoneEvents.size, saving: null }
    await writeReadingFacts(library.db, { progress })
  }
  return phoneEvents
}

/**
 * Finds events that the app was creating when it was killed. They may have been moved since, so this lists the
 * longest possible period.
 */
async function findInterruptedCreations(
  { phone, calendars, facts, now }: PhoneReading,
  links: readonly LinkedPlan[],
  phoneEvents: Map<string, FoundPlan>,
): Promise<void> {
  const marks = new Set([...phoneEvents.values()].map(({ linkId }) => linkId))
  const tried = links.filter(({ isPending, linkId }) => isPending && facts.sending?.[linkId])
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

function isInWindows({ span }: LinkedPlan, windows: readonly ReadWindow[]): boolean {
  return span !== null && windows.some((window) => spanOverlaps(span, window))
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
