import { type FilterOption, filterSections } from './filterSections'
import type { ListField, ListFilters, ListRow, ListSurroundings, ListTable } from './listTable'

/** How a field can be filtered by above the list: by its values, or by a door to them. */
export type BandPart<Row> =
  { kind: 'options'; field: ListField<Row>; options: readonly FilterOption[] }
  | { kind: 'door'; field: ListField<Row> }

type Filtering<Row extends ListRow> = {
  table: ListTable<Row>
  filters: ListFilters
  around: ListSurroundings
  /** Fields in which all rows are known to be alike, though their values weren't read. */
  alike: readonly string[]
  /** Fields whose values weren't read. */
  unread: readonly string[]
}

/** Only what can narrow the list, and the values that narrow it already. */
export function bandParts<Row extends ListRow>(
  rows: readonly Row[],
  { alike, unread, ...filtering }: Filtering<Row>,
): BandPart<Row>[] {
  const { table, filters } = filtering
  const fields = table.fields.filter(({ inBand }) => inBand)
  const read = fields.filter(({ id }) => !unread.includes(id))
  const sections = filterSections(rows, { ...filtering, table: { ...table, fields: read } })
  return fields.flatMap((field): BandPart<Row>[] => {
    const section = sections.find(({ id }) => id === field.id)
    if (field.kind === 'options')
      return section?.kind === 'options' ? [{ kind: 'options', field, options: section.options }] : []
    // What is picked has a chip of its own.
    if (filters[field.id]?.length) return []
    const canNarrow = section !== undefined || (unread.includes(field.id) && !alike.includes(field.id))
    return canNarrow ? [{ kind: 'door', field }] : []
  })
}
