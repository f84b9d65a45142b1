import { type EventFields, eventFieldsOf, FOLLOWED_FIELDS } from '@fendles/core/events/eventFields'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { fileThing } from '../things/thingFilings'
import type { EventFacts } from './eventFacts'
import { liveSeries, storedDatesOf } from './seriesDates'
import { updateEvent } from './updateEvent'

/** What it takes to undo the change of a repeating event. */
export type SeriesUndo = {
  seriesId: string
  before: Partial<EventFacts>
  /** The dates with rows of their own that changed too, as they were. */
  dates: readonly StoredRow<typeof things>[]
  /** The fendle of the date from which the series was changed, if that date had one of its own. */
  filing: { thingId: string; fendleId: string } | null
}

/** Undoes the change of a repeating event. */
export async function restoreSeries(
  ctx: WriteContext,
  { seriesId, before, dates, filing }: SeriesUndo,
): Promise<void> {
  await liveSeries(ctx.tx, seriesId)
  await updateEvent(ctx, { eventId: seriesId, changes: before })
  for (const row of await storedDatesOf(ctx.tx, seriesId)) {
    const old = dates.find(({ id }) => id === row.id)
    if (old) await putBack(ctx, eventFieldsOf(row), eventFieldsOf(old))
  }
  if (filing) await fileThing(ctx, filing)
}

const DATE_FIELDS = [...FOLLOWED_FIELDS, 'occurrenceStart', 'overridden'] as const

/** Most dates are back with their series, here as on the server. The others are told of. */
async function putBack(ctx: WriteContext, now: EventFields, old: EventFields): Promise<void> {
  const lost = DATE_FIELDS.filter(
    (field) => JSON.stringify(now[field]) !== JSON.stringify(old[field]),
  )
  if (lost.length === 0) return
  const fields = Object.fromEntries(lost.map((field) => [field, old[field]]))
  await ctx.update(things, now.id, { ...columnsOf(things, fields), updated_at: ctx.now })
  const payload = { ...fields, replacesOverridden: now.overridden }
  await ctx.queue({ entity: 'entity', entityId: now.id, op: 'upsert', payload })
}
