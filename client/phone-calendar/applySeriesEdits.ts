import { DAY_MS } from '@fendles/core/dates/zones'
import {
  normalizeFields,
  SYNCED_FIELDS,
  type SyncedFields,
  sameKeyValue,
} from '@fendles/core/events/phone-calendar/calendarFields'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { linkedEventsById } from '../reads/events/phoneLinks'
import {
  finishSeriesEdit,
  isSameSnapshot,
  linksOfSeries,
  pendingSeriesEdits,
  type SeriesEdit,
  seriesEditOf,
  settleSeriesEdit,
  withSeriesEdit,
} from '../writes/events/phoneSeries'
import type { WriteContext } from '../writes/runWrite'
import type { WritableLibrary } from '../writes/writableLibrary'
import { type PhoneCalendar, PhoneCalendarError, type PhoneEvent } from './phoneCalendarPort'
import { externalIdOf, fieldsOfPhoneEvent, phoneFieldsOf, splitExternalId } from './phoneFields'
import {
  type NewFacts,
  type ReadingFacts,
  readReadingFacts,
  writeReadingFacts,
  writeReadingFactsIn,
} from './readingFacts'
import { originalStartAfter, seriesFieldsAfter } from './seriesChange'

const MAX_EDITS_PER_READING = 20
/** Older edits change only the event that the person edited, not its series. */
const MAX_AGE_MS = 7 * DAY_MS

type EditContext = {
  library: WritableLibrary
  phone: PhoneCalendar
  calendars: ConnectionSettings['calendars']
  zone: string
  now: number
  /** Throws if this phone may no longer read the calendar. */
  check: () => Promise<void>
}

type Pending = { linkId: string; edit: SeriesEdit }

/**
 * Sends edits of whole series to the phone's calendar. Returns how many of these edits will
 * change only one event instead.
 */
export async function applySeriesEdits(context: EditContext): Promise<number> {
  const { library } = context
  let narrowed = 0
  for (const { linkId, edit } of await pendingSeriesEdits(library.db, MAX_EDITS_PER_READING)) {
    const outcome = await applyEdit(context, { linkId, edit })
    if (outcome === 'narrowed') narrowed++
    if (outcome === 'narrowed' || outcome === 'nothing')
      await library.write(settleSeriesEdit, { linkId, edit, isMade: false })
  }
  return narrowed
}

/** "narrowed": the edit will change only one event. "later": the next reading tries again. */
type Outcome = 'applied' | 'nothing' | 'narrowed' | 'later'

async function applyEdit(context: EditContext, pending: Pending): Promise<Outcome> {
  const { library, phone, zone, check } = context
  const { linkId, edit } = pending
  const series = await findSeries(context, pending)
  if (typeof series === 'string') return series
  const { first, before } = series
  const { sending: allSending = {}, lastSeriesEdit } = await readReadingFacts(library.db)
  const after =
    fieldsToRestore(before, { ...pending, lastSeriesEdit }) ?? seriesFieldsAfter(before, edit, zone)
  if (!after) return 'narrowed'
  const sendingKey = `series:${linkId}`
  const { [sendingKey]: sent, ...sending } = allSending
  // If the app was killed after the phone took the change, don't apply it again: the series would move twice.
  if (sent !== undefined && isSame(sent, before)) {
    const made = seriesEditOf(sent) ?? edit
    await finishEdit(context, { series, linkId, made, facts: { sending, lastSeriesEdit: null } })
    return 'applied'
  }
  const changed = changedFields(before, after)
  if (Object.keys(changed).length === 0) return 'nothing'
  await check()
  await writeReadingFacts(library.db, {
    sending: { ...sending, [sendingKey]: withSeriesEdit(after, edit) },
  })
  try {
    await phone.updateEvent(first, phoneFieldsOf(changed, after), 'this_and_later')
  } catch {
    // The phone couldn't change the series.
    return 'narrowed'
  }
  const facts = { sending, lastSeriesEdit: { linkId, edit, before, after } }
  await finishEdit(context, { series, linkId, made: edit, facts })
  return 'applied'
}

type Series = { calendarId: string; seriesId: string; first: PhoneEvent; before: SyncedFields }

/** The series as it is in the phone's calendar, or the outcome if it can't be changed now. */
async function findSeries(
  { library, phone, calendars, now }: EditContext,
  { linkId, edit }: Pending,
): Promise<Series | 'narrowed' | 'later'> {
  const [linked] = await linkedEventsById(library.db, [linkId])
  const { seriesId, externalParentId: calendarId } = linked?.link ?? {}
  const calendar = calendarId && calendars[calendarId]
  const isTooOld = now - Date.parse(edit.at) > MAX_AGE_MS
  if (!seriesId || !calendarId || !calendar || calendar.gone || calendar.readOnly || isTooOld) {
    return 'narrowed'
  }
  let first: PhoneEvent | null
  try {
    first = await phone.findSeriesStart({ calendarId, id: seriesId })
  } catch (error) {
    return error instanceof PhoneCalendarError && error.kind === 'not_found' ? 'narrowed' : 'later'
  }
  // The phone doesn't tell to which series a detached occurrence belongs.
  if (!first || first.isDetached) return 'narrowed'
  return { calendarId, seriesId, first, before: fieldsOfPhoneEvent(first) }
}

type Finished = { series: Series; linkId: string; made: SeriesEdit; facts: NewFacts }

/** Saves that the phone has made the edit, and the new ids of the events that moved with it. */
async function finishEdit(
  { library, zone }: EditContext,
  { series, linkId, made, facts }: Finished,
): Promise<void> {
  const { seriesId } = series
  const links = await linksOfSeries(library.db, series)
  const moved = links.map(({ externalId, ...link }) => {
    const { id, originalStart } = splitExternalId(externalId)
    // Occurrences that were changed on their own have their own id, and stay where they are.
    const isMoved = id === seriesId && originalStart !== null
    const after = isMoved && originalStartAfter(originalStart, made, zone)
    return { ...link, externalId: after ? externalIdOf({ id, originalStart: after }) : externalId }
  })
  await library.write(async (ctx: WriteContext) => {
    await finishSeriesEdit(ctx, { linkId, edit: made, moved })
    await writeReadingFactsIn(ctx.tx, facts)
  })
}

/**
 * If `edit` undoes the last one, returns the series' fields from before that. The edited occurrence may have had a name
 * or length of its own, which undoing mustn't give to the whole series.
 */
function fieldsToRestore(
  current: SyncedFields,
  { linkId, edit, lastSeriesEdit: last }: Pending & Pick<ReadingFacts, 'lastSeriesEdit'>,
): SyncedFields | null {
  const isUndo =
    last?.linkId === linkId &&
    isSameSnapshot(last.edit.before, edit.after) &&
    isSameSnapshot(last.edit.after, edit.before)
  return isUndo && isSame(last.after, current) ? normalizeFields(last.before) : null
}

function changedFields(from: SyncedFields, to: SyncedFields): Partial<SyncedFields> {
  const [a, b] = [normalizeFields(from), normalizeFields(to)]
  const changed = SYNCED_FIELDS.filter((key) => !sameKeyValue(a, b, key))
  return Object.fromEntries(changed.map((key) => [key, b[key]]))
}

function isSame(a: Partial<SyncedFields>, b: SyncedFields): boolean {
  const [left, right] = [normalizeFields(a), normalizeFields(b)]
  return SYNCED_FIELDS.every((key) => sameKeyValue(left, right, key))
}
