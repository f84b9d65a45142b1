import { sixDigitTime } from '@fendles/core/dates/rowTime'
import {
  monthKeyInZone,
  type UtcRange,
  zonedDayRangeForInstant,
  zonedMonthRangeUtc,
  zonedWeekRangeForInstant,
} from '@fendles/core/dates/zones'
import { foldForSearch } from '@fendles/core/search/evidence'
import type { ListContext, ListField } from './listTable'

/** The filter value for rows without a value. Real values are never empty. */
export const NO_VALUE = ''

export function noValueLabel<Row>({ label, none }: ListField<Row>): string {
  return none ?? `No ${label.toLowerCase()}`
}

/** Shortest period first, because a row is grouped under the first one that contains its date. */
export const timeOptions = [
  { id: 'today', label: 'Today' },
  { id: 'this_week', label: 'This week' },
  { id: 'this_month', label: 'This month' },
] as const

/**
 * Returns all filter values that match a row, including the parents of its fendles and all periods that contain its
 * date.
 */
export function valuesReader<Row>(
  field: ListField<Row>,
  context: ListContext,
): (row: Row) => readonly string[] {
  switch (field.kind) {
    case 'fendles': {
      const upFrom = fendlesUpFrom(context.fendles)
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
      return (row) => field.valuesOf(row).map(foldForSearch)
    case 'time': {
      const periods = periodsAround(context)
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

function periodsAround({ now, zone }: ListContext): ({ id: string } & UtcRange)[] {
  const ranges: Record<(typeof timeOptions)[number]['id'], UtcRange> = {
    today: zonedDayRangeForInstant(now, zone),
    this_week: zonedWeekRangeForInstant(now, zone),
    this_month: zonedMonthRangeUtc(monthKeyInZone(now, zone), zone),
  }
  // In the format of stored times, so that they can be compared as text.
  return timeOptions.map(({ id }) => ({
    id,
    start: sixDigitTime(ranges[id].start),
    end: sixDigitTime(ranges[id].end),
  }))
}

function fendlesUpFrom({ byId }: ListContext['fendles']): (id: string) => readonly string[] {
  const cache = new Map<string, readonly string[]>()
  const upFrom = (id: string): readonly string[] => {
    const cached = cache.get(id)
    if (cached) return cached
    const fendle = byId.get(id)
    const ids = fendle ? [id, ...(fendle.parentId === null ? [] : upFrom(fendle.parentId))] : []
    cache.set(id, ids)
    return ids
  }
  return upFrom
}
