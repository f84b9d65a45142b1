import type { TestLibrary } from '@fendles/client/database/testLibrary'
import { MAIN_QUEUE_SQL } from '@fendles/client/schema/uploadQueue'
import { readQueue } from '@fendles/client/upload/readQueue'
import { EventRuleError } from '@fendles/client/writes/events/eventRuleError'
import { followSeries } from '@fendles/client/writes/events/followSeries'
import { liveSeries } from '@fendles/client/writes/events/storedOccurrences'
import { type SeriesUndo, undoSeriesChange } from '@fendles/client/writes/events/undoSeriesChange'
import {
  hideOccurrence,
  unhideOccurrence,
  updateEventOccurrence,
} from '@fendles/client/writes/events/updateEventOccurrence'
import { updateSeries } from '@fendles/client/writes/events/updateSeries'
import { runWrite, type Write, type WriteContext } from '@fendles/client/writes/runWrite'
import { DAY_MS, instantToWall, wallToInstant } from '@fendles/core/dates/zones'
import { type EventTimes, timesOf } from '@fendles/core/events/eventTimes'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { insertSql } from '@fendles/core/schema/insertSql'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import {
  choicesOf,
  occurrencesOf,
  plannedOccurrences,
  type SeriesChoices,
  type SeriesRows,
} from './testSeries'

export type Action = {
  does:
    | ('rename' | 'move' | 'putBack' | 'hide' | 'unhide')
    | ('renameAll' | 'moveAll' | 'undo' | 'endAfter')
  /**
   * Selects one of the visible occurrences. For `endAfter`, the series ends after `3 + nth`
   * occurrences.
   */
  nth: number
  days: number
  minutes: number
}

type Server = { apply(op: OutboxOp): void; rowsOf(seriesId: string): SeriesRows }

/** A device on which a person changes a series. It only syncs when told to. */
export function openSeriesDevice(
  db: TestLibrary,
  { seriesId, userId, zone }: Record<'seriesId' | 'userId' | 'zone', string>,
) {
  const unsent: SeriesChoices[] = []
  let undo: SeriesUndo | null = null
  let names = 0

  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: idFrom(userId) })
  const rows = () =>
    db.getAll<StoredRow<typeof things>>(
      Sql`SELECT * FROM entities WHERE ?1 IN (id, occurrence_of) AND deleted_at IS NULL ORDER BY id`,
      [seriesId],
    )

  async function change({ does, nth, ...by }: Action, before: SeriesRows): Promise<void> {
    const occurrences = occurrencesOf(before)
    const chosen = occurrences[nth % occurrences.length]
    const hidden = before.find((row) => row.hidden_in_fendles === 1)
    if (does === 'unhide' && hidden) await write(unhideOccurrence, hidden.id)
    if (does === 'endAfter') await write(endAfter, { seriesId: idFrom(seriesId), count: 3 + nth })
    if (does === 'undo' && undo) await write(undoSeriesChange, undo)
    if (does === 'undo') undo = null
    if (!chosen) return

    const ref = {
      seriesId: idFrom<ThingId>(seriesId),
      occurrenceStart: chosen.occurrenceStart ?? '',
    }
    const name = `${zone} ${++names}`
    const times = movedTimes(chosen, { ...by, zone })
    if (does === 'rename') await write(updateEventOccurrence, { ref, changes: { name } })
    if (does === 'move') await write(updateEventOccurrence, { ref, changes: { times } })
    if (does === 'hide') await write(hideOccurrence, ref)
    if (does === 'renameAll') undo = (await write(updateSeries, { ref, changes: { name } })).undo
    if (does === 'moveAll') undo = (await write(updateSeries, { ref, changes: { times } })).undo
    const planned = plannedOccurrences(before).find(
      (one) => one.occurrenceStart === chosen.occurrenceStart,
    )
    if (does === 'putBack' && planned) {
      const changes = { name: planned.row.name, times: timesOf(planned) }
      await write(updateEventOccurrence, { ref, changes })
    }
  }

  return {
    write,
    rows,
    async act(action: Action): Promise<void> {
      const before = await rows()
      try {
        await change(action, before)
      } catch (error) {
        if (!(error instanceof EventRuleError)) throw error
      }
      unsent.push(changedChoices(choicesOf(before), choicesOf(await rows())))
    },
    /**
     * Sends all changes twice, as if the first answer had been lost, and downloads the server's
     * rows. Updates `choices` to what the server should now contain.
     */
    async exchange(server: Server, choices: SeriesChoices): Promise<void> {
      const { ops = [] } = (await readQueue(db, '')) ?? {}
      for (const { op } of [...ops, ...ops]) server.apply(op)
      Object.assign(choices, ...unsent.splice(0))
      await write((ctx) => ctx.bulk(() => replaceRows(ctx, seriesId, server.rowsOf(seriesId))))
      await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
    },
  }
}

/** Returns what has changed, such as `{ '3 is hidden': true }`. Removed choices are undefined. */
function changedChoices(before: SeriesChoices, after: SeriesChoices): SeriesChoices {
  const all = {
    ...Object.fromEntries(Object.keys(before).map((key) => [key, undefined])),
    ...after,
  }
  const isNew = ([key, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before[key])
  return Object.fromEntries(Object.entries(all).filter(isNew))
}

/** Moves an event's times in the device's time zone. All-day events keep their time zone, and move by whole days. */
function movedTimes(
  { startsAt, endsAt, allDay, timezone }: EventTimes,
  { days, minutes, zone: deviceZone }: Pick<Action, 'days' | 'minutes'> & { zone: string },
): EventTimes {
  const zone = allDay ? timezone : deviceZone
  const by = days * DAY_MS + (allDay ? 0 : minutes * 60_000)
  const moved = (text: string | null) =>
    text && new Date(wallToInstant(instantToWall(Date.parse(text), zone) + by, zone)).toISOString()
  return { startsAt: moved(startsAt), endsAt: moved(endsAt), allDay, timezone: zone }
}

async function endAfter(
  ctx: WriteContext,
  { seriesId, count }: { seriesId: ThingId; count: number },
): Promise<void> {
  const before = await liveSeries(ctx.tx, seriesId)
  const repeatRule = `${before.repeat_rule}`.replace(/COUNT=\d+/, `COUNT=${count}`)
  if (repeatRule === before.repeat_rule) return
  await ctx.update(things, seriesId, { repeat_rule: repeatRule, updated_at: ctx.now })
  await followSeries(ctx, before)
  await ctx.queue({ entity: 'entity', entityId: seriesId, op: 'upsert', payload: { repeatRule } })
}

async function replaceRows({ tx }: WriteContext, seriesId: string, rows: SeriesRows) {
  await tx.execute(Sql`DELETE FROM entities WHERE ?1 IN (id, occurrence_of)`, [seriesId])
  for (const row of rows) {
    await tx.execute(insertSql(things.name, Object.keys(row)), Object.values(row))
  }
}
