import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { eventTimesSchema, isSameTime, timesOf } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { z } from 'zod'
import type { LibraryReader } from '../../database/port'
import { storedObject } from '../../reads/storedJson'
import type { WriteContext } from '../runWrite'
import { type CalendarLink, calendarLinksOf } from './calendarLinks'
import type { EventFacts } from './eventFacts'
import { EventRuleError } from './eventRuleError'
import { liveEvent } from './liveEvent'
import { type EventChange, updateEvent } from './updateEvent'

// The library stores each occurrence of the phone's repeating events separately. A change to a
// whole series is saved in the calendar link of one occurrence (`synced_records`), until the phone
// that reads the calendar has applied it.

const snapshotSchema = eventTimesSchema.extend({ name: z.string() })

export const seriesEditSchema = z.object({
  scope: z.literal('all'),
  /** The occurrence as it still is in the phone's calendar. */
  before: snapshotSchema,
  after: snapshotSchema,
  at: z.string(),
})

export type Snapshot = z.infer<typeof snapshotSchema>
export type SeriesEdit = z.infer<typeof seriesEditSchema>

const SERIES_EDIT_KEY = 'pendingSeriesEdit'

/**
 * Changes one occurrence in the library. If its name or times change, asks the phone to change the
 * whole series.
 */
export async function updateWholePhoneSeries(
  ctx: WriteContext,
  { eventId, changes }: { eventId: ThingId; changes: Partial<EventFacts> },
): Promise<EventChange> {
  const before = await snapshotOf(ctx.tx, eventId)
  const change = await updateEvent(ctx, { eventId, changes })
  const after = await snapshotOf(ctx.tx, eventId)
  if (change.opId !== null && !isSameSnapshot(before, after)) {
    await requestSeriesEdit(ctx, { eventId, opId: change.opId, before, after })
  }
  return change
}

export async function pendingSeriesEdits(
  tx: LibraryReader,
  limit: number,
): Promise<{ linkId: string; eventId: ThingId; edit: SeriesEdit }[]> {
  const links = await tx.getAll<{ linkId: string; eventId: ThingId; fields: string }>(
    Sql`SELECT id AS linkId, local_id AS eventId, synced_fields AS fields FROM synced_records
    WHERE deleted_at IS NULL AND ${EDIT_TIME_SQL} IS NOT NULL ORDER BY ${EDIT_TIME_SQL}, id LIMIT ?`,
    [limit],
  )
  return links.flatMap(({ fields, ...link }) => {
    const edit = seriesEditOf(storedObject(fields))
    return edit ? [{ ...link, edit }] : []
  })
}

type Settled = { linkId: string; edit: SeriesEdit; isMade: boolean }

/** Removes a pending change that the phone has made or can't make. A newer change stays pending. */
export async function settleSeriesEdit(
  ctx: WriteContext,
  { linkId, edit, isMade }: Settled,
): Promise<void> {
  const link = await ctx.tx.get<{ eventId: ThingId; fields: string }>(
    Sql`SELECT local_id AS eventId, synced_fields AS fields FROM synced_records WHERE id = ?`,
    [linkId],
  )
  if (!link) return
  const syncedFields = storedObject(link.fields)
  const wanted = seriesEditOf(syncedFields)
  if (!isMade && !isSameValue(wanted, edit)) return
  const left = isMade ? remainingEdit(edit, wanted, ctx.now) : null
  await saveEdit(ctx, { eventId: link.eventId, link: { id: linkId, syncedFields }, edit: left })
}

/**
 * What the phone still has to change after it has made a change. If `wanted` is null, the person
 * has undone the change in the meantime, so the phone has to reverse it.
 */
function remainingEdit(
  made: SeriesEdit,
  wanted: SeriesEdit | null,
  now: string,
): SeriesEdit | null {
  const { after, at } = wanted ?? { after: made.before, at: new Date(now).toISOString() }
  return isSameSnapshot(made.after, after) ? null : { scope: 'all', before: made.after, after, at }
}

export function linksOfSeries(
  tx: LibraryReader,
  { calendarId, seriesId }: { calendarId: string; seriesId: string },
): Promise<{ linkId: string; eventId: ThingId; externalId: string }[]> {
  return tx.getAll(
    Sql`SELECT id AS linkId, local_id AS eventId, external_id AS externalId FROM synced_records
    WHERE series_id = ? AND external_parent_id = ? AND deleted_at IS NULL`,
    [seriesId, calendarId],
  )
}

/**
 * Changing a series on the phone gives its occurrences new ids. Stores those ids, so that the
 * occurrences aren't mistaken for new events.
 */
export async function finishSeriesEdit(
  ctx: WriteContext,
  {
    linkId,
    edit,
    moved,
  }: {
    linkId: string
    edit: SeriesEdit
    moved: readonly { linkId: string; eventId: ThingId; externalId: string }[]
  },
): Promise<void> {
  for (const { linkId: id, eventId, externalId } of moved) {
    await ctx.update(synced_records, id, { external_id: externalId, updated_at: ctx.now })
    const payload = { localId: eventId, externalId }
    await ctx.queue({ entity: 'synced_record', entityId: id, op: 'upsert', payload })
  }
  await settleSeriesEdit(ctx, { linkId, edit, isMade: true })
}

const EDIT_TIME_SQL = Sql`CASE WHEN json_valid(synced_fields)
  THEN json_extract(synced_fields, ${quoteText(`$.${SERIES_EDIT_KEY}.at`)}) END`

type Edited = { eventId: ThingId; opId: string; before: Snapshot; after: Snapshot }

async function requestSeriesEdit(
  ctx: WriteContext,
  { eventId, opId, before, after }: Edited,
): Promise<void> {
  const links = await calendarLinksOf(ctx.tx, [eventId])
  const link = links.find(({ seriesId }) => seriesId !== null)
  if (!link || link.isDetached || link.isReadOnly) {
    throw new EventRuleError(
      'The reading phone must be connected to change the whole series. This event was not changed.',
    )
  }
  const pending = seriesEditOf(link.syncedFields)
  const base = pending?.before ?? before
  const isUndone = pending !== null && isSameSnapshot(base, after)
  const at = new Date(ctx.now).toISOString()
  const edit = isUndone ? null : { scope: 'all' as const, before: base, after, at }
  await saveEdit(ctx, { eventId, link, edit, opId })
}

type SavedEdit = {
  eventId: ThingId
  link: Pick<CalendarLink, 'id' | 'syncedFields'>
  edit: SeriesEdit | null
  /** The operation that the server must have accepted before the phone makes the change. */
  opId?: string
}

async function saveEdit(ctx: WriteContext, { eventId, link, edit, opId }: SavedEdit) {
  const { [SERIES_EDIT_KEY]: _, ...others } = link.syncedFields
  const fields = edit ? withSeriesEdit(others, edit) : others
  await ctx.update(synced_records, link.id, { synced_fields: fields, updated_at: ctx.now })
  const payload = {
    localId: eventId,
    requiresEntityOpId: edit ? opId : undefined,
    syncedFields: { [SERIES_EDIT_KEY]: edit },
  }
  await ctx.queue({ entity: 'synced_record', entityId: link.id, op: 'upsert', payload })
}

export function seriesEditOf(fields: Record<string, unknown>): SeriesEdit | null {
  return seriesEditSchema.safeParse(fields[SERIES_EDIT_KEY]).data ?? null
}

export function withSeriesEdit<Fields extends object>(fields: Fields, edit: SeriesEdit) {
  return { ...fields, [SERIES_EDIT_KEY]: edit }
}

async function snapshotOf(tx: LibraryReader, eventId: ThingId): Promise<Snapshot> {
  const event = eventFieldsOf(await liveEvent(tx, eventId))
  return { name: event.name, ...timesOf(event) }
}

export function isSameSnapshot(a: Snapshot, b: Snapshot): boolean {
  return a.name === b.name && isSameTime(a, b)
}
