import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import type { ActiveFilter } from '@fendles/design/lists/emptyStateCopy'
import { NO_VALUE, noValueLabel, timeOptions } from './fieldValues'
import { type Filtering, filterRows, withoutPick } from './filterRows'
import type { ListContext, ListField, ListFilters, ListRow, ListTable } from './listTable'

export type ActivePick<Row> = { field: ListField<Row>; value: string; label: string }

export function activePicks<Row extends ListRow>(
  table: ListTable<Row>,
  filters: ListFilters,
  context: ListContext,
): ActivePick<Row>[] {
  return table.fields.flatMap((field) =>
    (filters[field.id] ?? []).map((value) => ({
      field,
      value,
      label: pickLabel(field, value, context),
    })),
  )
}

/** "Garden", "Edited today", "No genre". */
function pickLabel<Row>(field: ListField<Row>, value: string, context: ListContext): string {
  if (field.kind === 'fendles') return context.fendles.byId.get(value)?.name ?? value
  if (field.kind === 'time') {
    const period = timeOptions.find(({ id }) => id === value)?.label ?? value
    return `${field.label} ${period.toLowerCase()}`
  }
  if (value === NO_VALUE) return noValueLabel(field)
  const options = field.kind === 'options' ? field.options : undefined
  return options?.find(({ id }) => id === value)?.label ?? value
}

/** The name of a filter in the message for an empty result. */
export function pickAsFilter<Row>(
  { field, value, label }: ActivePick<Row>,
  { fendles }: ListContext,
): ActiveFilter {
  if (field.kind !== 'fendles') return { dimension: field.id, label }
  const path = pathToFendle(fendles.byId, idFrom<FendleId>(value)).map(({ name }) => name)
  return { dimension: 'fendle', path }
}

/**
 * The filter whose removal would show the most items. Null if there is only one filter, or if removing a single one
 * wouldn't help.
 */
export function filterToRemove<Row extends ListRow>(
  rows: readonly Row[],
  filtering: Filtering<Row>,
): { pick: ActivePick<Row>; count: number } | null {
  const { table, filters, context } = filtering
  const choices = activePicks(table, filters, context).map((pick) => {
    const others = withoutPick(filters, pick.field, pick.value)
    return { pick, count: filterRows(rows, { ...filtering, filters: others }).length }
  })
  const [best] = choices.sort((a, b) => b.count - a.count)
  return choices.length > 1 && best && best.count > 0 ? best : null
}
