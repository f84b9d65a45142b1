import { sixDigitTime } from '@fendles/core/dates/rowTime'
import {
  monthKeyInZone,
  type UtcRange,
  zonedDayRangeForInstant,
  zonedMonthRangeUtc,
  zonedWeekRangeForInstant,
} from '@fendles/core/dates/zones'
import { foldCase } from '@fendles/core/ids/textFolding'
import type { ListField, ListSurroundings } from './listTable'

/** The option of rows that have none of a field's values. No value is an empty text. */
export const NO_VALUE = ''

/** "No genre" */
export function noValueLabel({ label }: { label: string }): string {
  return `No ${label.toLowerCase()}`
}

/** In the order in which they are offered. Each holds those before it, but for a week's last month. */
export const timeOptions = [
  { id: 'today', label: 'Today' },
  { id: 'this_week', label: 'This week' },
  { id: 'this_month', label: 'This month' },
] as const

/**
 * All by which a filter finds a row: also the fendles that its own ones lie in, and every stretch of
 * time around its date. So one rule filters by any field, and the same one counts.
 */
export function valuesReader<Row>(
  field: ListField<Row>,
  around: ListSurroundings,
): (row: Row) => readonly string[] {
  switch (field.kind) {
    case 'fendles': {
      const upFrom = fendlesUpFrom(around.fendles)
      return (row) => {
        const [first, ...others] = field.valuesOf(row)
        if (first === undefined) return []
        return others.length === 0
          ? upFrom(first)
          : [...new Set([first, ...others].flatMap((id) => upFrom(id)))]
      }
    }
    case 'options':
      return (row) => {
        const values = field.valuesOf(row)
        return values.length > 0 ? values : [NO_VALUE]
      }
    case 'words':
      return (row) => field.valuesOf(row).map(foldCase)
    case 'time': {
      const periods = periodsAround(around)
      return (row) => {
        const time = field.valueOf(row)
        return time === null
          ? []
          : periods.filter(({ start, end }) => start <= time && time < end).map(({ id }) => id)
      }
    }
    case 'day':
    case 'name':
    case 'number':
      return () => []
  }
}

function periodsAround({ now, zone }: ListSurroundings): ({ id: string } & UtcRange)[] {
  const ranges: Record<(typeof timeOptions)[number]['id'], UtcRange> = {
    today: zonedDayRangeForInstant(now, zone),
    this_week: zonedWeekRangeForInstant(now, zone),
    this_month: zonedMonthRangeUtc(monthKeyInZone(now, zone), zone),
  }
  // As stored times are written, so that they compare as texts.
  return timeOptions.map(({ id }) => ({
    id,
    start: sixDigitTime(ranges[id].start),
    end: sixDigitTime(ranges[id].end),
  }))
}

function fendlesUpFrom({ byId }: ListSurroundings['fendles']): (id: string) => readonly string[] {
  const known = new Map<string, readonly string[]>()
  const upFrom = (id: string): readonly string[] => {
    const before = known.get(id)
    if (before) return before
    const fendle = byId.get(id)
    const ids = fendle ? [id, ...(fendle.parentId === null ? [] : upFrom(fendle.parentId))] : []
    known.set(id, ids)
    return ids
  }
  return upFrom
}
