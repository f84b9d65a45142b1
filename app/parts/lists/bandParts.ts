import { type FilterOption, filterSections } from './filterSections'
import type { ListField, ListFilters, ListRow, ListSurroundings, ListTable } from './listTable'

/** How the band over a list filters by a field: by its values in place, or by a door to them. */
type BandPart<Row> =
  | { kind: 'options'; field: ListField<Row>; options: readonly FilterOption[] }
  | { kind: 'door'; field: ListField<Row> }

type Filtering<Row extends ListRow> = {
  table: ListTable<Row>
  filters: ListFilters
  around: ListSurroundings
  /** Of fields whose values weren't read: whether the rows differ in them. */
  differIn?: Readonly<Record<string, boolean>>
}

/** Only what can narrow the list, and what narrows it already. */
export function bandParts<Row extends ListRow>(
  rows: readonly Row[],
  { differIn = {}, ...filtering }: Filtering<Row>,
): BandPart<Row>[] {
  const { table, filters } = filtering
  const fields = table.fields.filter(({ inBand }) => inBand)
  const read = fields.filter(({ id }) => differIn[id] === undefined)
  const sections = filterSections(rows, { ...filtering, table: { ...table, fields: read } })
  return fields.flatMap((field): BandPart<Row>[] => {
    const section = sections.find(({ id }) => id === field.id)
    if (field.kind === 'options' && section?.kind === 'options')
      return [{ kind: 'options', field, options: section.options }]
    // What is picked has a chip of its own.
    const isPicked = (filters[field.id] ?? []).length > 0
    return !isPicked && (section || differIn[field.id]) ? [{ kind: 'door', field }] : []
  })
}
