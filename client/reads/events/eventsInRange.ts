import type { DayRange } from '@fendles/core/dates/dayRange'
import { timeBound } from '@fendles/core/dates/rowTime'
import { eventReadWindow } from '@fendles/core/events/eventDays'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { type PackedRows, packedRead } from '../packedRead'
import {
  EVENT_COLUMNS,
  type EventReadRow,
  SELECT_EVENTS_SQL,
  SERIES_IN_WINDOW_SQL,
  SINGLE_IN_WINDOW_SQL,
} from './eventReads'

/**
 * Everything needed to list the events on these days in any time zone: single events, and series
 * with all their changed and hidden occurrences.
 */
export function eventsInRangeRead({ from, to }: DayRange): Read<PackedRows<EventReadRow>> {
  const window = eventReadWindow(from, to, 'UTC')
  const bounds = [timeBound(window.to), timeBound(window.from)]
  return packedRead(
    makeRead(
      Sql`WITH single AS MATERIALIZED (
        SELECT id, occurrence_of FROM entities WHERE ${SINGLE_IN_WINDOW_SQL}
      ), repeated AS MATERIALIZED (
        SELECT id FROM entities WHERE ${SERIES_IN_WINDOW_SQL}
        UNION SELECT occurrence_of FROM single WHERE occurrence_of IS NOT NULL
      )
      ${SELECT_EVENTS_SQL} WHERE entities.deleted_at IS NULL AND entities.id IN (
        SELECT id FROM single UNION ALL SELECT id FROM repeated
        UNION ALL SELECT stored.id FROM repeated CROSS JOIN entities stored
          ON stored.occurrence_of = repeated.id AND stored.deleted_at IS NULL)`,
      [...bounds, ...bounds],
    ),
    EVENT_COLUMNS,
  )
}
