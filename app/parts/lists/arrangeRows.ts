import type { FendleId } from '@fendles/core/ids/recordId'
import { compareNames } from '@fendles/core/values/compareNames'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { groupBy } from '@fendles/core/values/groupBy'
import { noValueLabel, timeOptions, valuesReader } from './fieldValues'
import type { ListContext, ListField, ListRow, ListTable, ListView } from './listTable'

export type GroupHeading = { heading: string; id: string }

export type ListItem<Row extends ListRow> = Row | GroupHeading

export function isHeading<Row extends ListRow>(item: ListItem<Row>): item is GroupHeading {
  return 'heading' in item
}

type Arrangement<Row extends ListRow> = {
  table: ListTable<Row>
  view: Pick<ListView, 'sort' | 'group'>
  context: ListContext
}

export function arrangeRows<Row extends ListRow>(
  rows: readonly Row[],
  list: Arrangement<Row>,
): readonly ListItem<Row>[] {
  const { last } = list.table
  const sorted = sortRows(rows, list)
  const ending = last ? sorted.filter((row) => last.holds(row)) : []
  if (!last || ending.length === 0) return groupRows(sorted, list)
  return [
    ...groupRows(
      sorted.filter((row) => !last.holds(row)),
      list,
    ),
    { heading: last.heading(ending.length), id: 'group:last' },
    ...ending,
  ]
}

function groupRows<Row extends ListRow>(
  sorted: readonly Row[],
  { table, view, context }: Arrangement<Row>,
): readonly ListItem<Row>[] {
  const field = table.fields.find(({ id }) => id === view.group)
  if (!field) return sorted
  const { groupOf, compare, ungroupedLabel } = grouping(field, context)
  const groups = [...groupBy(sorted, groupOf)].sort(
    ([a], [b]) => Number(a === '') - Number(b === '') || compare(a, b),
  )
  return groups.flatMap(([name, rowsOfGroup]) => [
    { heading: name || ungroupedLabel, id: `group:${name}` },
    ...rowsOfGroup,
  ])
}

/** Equal rows keep their order. Rows without a value come last. */
function sortRows<Row extends ListRow>(
  rows: readonly Row[],
  { table, view: { sort }, context }: Arrangement<Row>,
): readonly Row[] {
  const field = table.fields.find(({ id }) => id === sort.by)
  if (!field) return rows
  const { keyOf, compare } = sorting(field, context)
  const direction = sort.reversed ? -1 : 1
  return rows
    .map((row) => ({ row, key: keyOf(row) }))
    .sort((a, b) => {
      if (a.key === null || b.key === null) return Number(a.key === null) - Number(b.key === null)
      return direction * compare(a.key, b.key)
    })
    .map(({ row }) => row)
}

type Sorting<Row> = {
  keyOf(row: Row): string | null
  compare(a: string, b: string): number
}

function sorting<Row>(field: ListField<Row>, context: ListContext): Sorting<Row> {
  if (field.kind === 'time')
    return { keyOf: field.valueOf, compare: (newer, older) => compareTexts(older, newer) }
  if (field.kind === 'day') return { keyOf: field.valueOf, compare: compareTexts }
  if (field.kind === 'name') return { keyOf: field.valueOf, compare: compareNames }
  if (field.kind === 'number') {
    const direction = field.largestFirst ? -1 : 1
    return {
      keyOf: (row) => field.valueOf(row)?.toString() ?? null,
      compare: (a, b) => direction * (Number(a) - Number(b)),
    }
  }
  if (field.kind === 'fendles')
    return {
      keyOf: (row) => topFendleName(field.valuesOf(row), context) || null,
      compare: compareNames,
    }
  return { keyOf: (row) => field.valuesOf(row)[0] ?? null, compare: compareNames }
}

type Grouping<Row> = {
  /** Empty for rows without a group, which come last. */
  groupOf(row: Row): string
  compare(a: string, b: string): number
  ungroupedLabel: string
}

function grouping<Row>(field: ListField<Row>, context: ListContext): Grouping<Row> {
  if (field.kind === 'fendles') {
    const groupOf = (row: Row) => topFendleName(field.valuesOf(row), context)
    return { groupOf, compare: compareNames, ungroupedLabel: 'Unfiled' }
  }
  if (field.kind === 'time') {
    const periodsOf = valuesReader(field, context)
    const nameOf = (row: Row) => timeOptions.find(({ id }) => id === periodsOf(row)[0])?.label
    const order: string[] = [...timeOptions.map(({ label }) => label), EARLIER]
    return {
      groupOf: (row) => (field.valueOf(row) === null ? '' : (nameOf(row) ?? EARLIER)),
      compare: (a, b) => order.indexOf(a) - order.indexOf(b),
      ungroupedLabel: 'No date',
    }
  }
  const options = field.kind === 'options' ? (field.options ?? []) : []
  const order = options.map(({ label }) => label)
  const valuesOf = valuesReader(field, context)
  const groupOf = (row: Row) => {
    const [value = ''] = valuesOf(row)
    return options.find(({ id }) => id === value)?.label ?? value
  }
  return {
    groupOf,
    compare: (a, b) => order.indexOf(a) - order.indexOf(b),
    ungroupedLabel: noValueLabel(field),
  }
}

const EARLIER = 'Earlier'

/** If a row is on several fendles, only the first one counts. Skips fendles that the person has left. */
function topFendleName(ids: readonly FendleId[], { fendles }: ListContext): string {
  const first = ids.find((id) => fendles.byId.has(id))
  return (first && fendles.rootOf(first)?.name) ?? ''
}
