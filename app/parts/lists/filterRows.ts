import { foldForSearch } from '@fendles/core/search/evidence'
import { NO_VALUE, timeOptions, valuesReader } from './fieldValues'
import type { ListContext, ListField, ListFilters, ListRow, ListTable } from './listTable'

export type Filtering<Row extends ListRow> = {
  table: ListTable<Row>
  filters: ListFilters
  context: ListContext
}

/** `except` is a field whose filters are ignored, to count how many rows each of its options would show. */
export function filterRows<Row extends ListRow>(
  rows: readonly Row[],
  { table, filters, context }: Filtering<Row>,
  except?: string,
): readonly Row[] {
  const tests = table.fields
    .filter(({ id }) => id !== except && filters[id]?.length)
    .map((field) => filterTest(field, filters[field.id] ?? [], context))
  return tests.length === 0 ? rows : rows.filter((row) => tests.every((passes) => passes(row)))
}

function filterTest<Row>(
  field: ListField<Row>,
  picks: readonly string[],
  context: ListContext,
): (row: Row) => boolean {
  const valuesOf = valuesReader(field, context)
  if (field.kind === 'words') {
    const terms = picks.map(foldForSearch)
    return (row) => {
      const texts = valuesOf(row)
      return terms.every((word) => texts.some((text) => text.includes(word)))
    }
  }
  const picked = new Set(picks)
  return (row) => valuesOf(row).some((value) => picked.has(value))
}

/** Removes values that no longer exist, such as deleted fendles. */
export function liveFilters<Row extends ListRow>({
  table,
  filters,
  context,
}: Filtering<Row>): ListFilters {
  const live = table.fields.flatMap((field) => {
    const picks = (filters[field.id] ?? []).filter((pick) => isOffered(field, pick, context))
    return picks.length > 0 ? [[field.id, picks] as const] : []
  })
  return Object.fromEntries(live)
}

function isOffered<Row>(field: ListField<Row>, pick: string, context: ListContext): boolean {
  switch (field.kind) {
    case 'fendles':
      return context.fendles.byId.has(pick)
    case 'options':
      return pick === NO_VALUE || !field.options || field.options.some(({ id }) => id === pick)
    case 'time':
      return timeOptions.some(({ id }) => id === pick)
    case 'words':
      return true
    case 'day':
    case 'name':
    case 'number':
      return false
  }
}

/** In a `time` field, the new value replaces the selected one. */
export function togglePick<Row>(
  filters: ListFilters,
  field: Pick<ListField<Row>, 'id' | 'kind'>,
  value: string,
): ListFilters {
  const picks = filters[field.id] ?? []
  if (picks.includes(value)) return withoutPick(filters, field, value)
  return { ...filters, [field.id]: field.kind === 'time' ? [value] : [...picks, value] }
}

export function withoutPick(
  filters: ListFilters,
  { id }: { id: string },
  value: string,
): ListFilters {
  return { ...filters, [id]: (filters[id] ?? []).filter((pick) => pick !== value) }
}

export function pickCount(filters: ListFilters): number {
  return Object.values(filters).flat().length
}
