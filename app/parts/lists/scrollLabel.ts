import { monthName } from '@fendles/core/dates/dayWording'
import { monthKeyInZone } from '@fendles/core/dates/zones'
import type { ListRow } from './listTable'
import type { List } from './useList'

/**
 * The label shown while the person drags the scroll thumb: "M" if the list is sorted by name, "March 2025" if it is
 * sorted by time, otherwise null.
 */
export function scrollLabel<Row extends ListRow>(
  row: Row,
  { table, view, context }: Pick<List<Row>, 'table' | 'view' | 'context'>,
): string | null {
  const field = table.fields.find(({ id }) => id === view.sort.by)
  if (field?.kind === 'name') {
    const [first] = field.valueOf(row) ?? ''
    return first?.toUpperCase() ?? null
  }
  const time = field?.kind === 'time' && field.valueOf(row)
  return time ? monthWording(time, context.zone) : null
}

export function monthWording(time: string, zone: string): string {
  const key = monthKeyInZone(time, zone)
  return `${monthName(key)} ${key.slice(0, 4)}`
}
