import type { Filtering } from './filterRows'
import { type FilterOption, filterSections } from './filterSections'
import type { ListField, ListRow } from './listTable'

/** How a field appears in the band above the list: with its values, or as a button that opens them. */
type BandPart<Row> =
  | { kind: 'options'; field: ListField<Row>; options: readonly FilterOption[] }
  | { kind: 'door'; field: ListField<Row> }

type BandSource<Row extends ListRow> = Filtering<Row> & {
  /** For fields whose values haven't been loaded: whether the rows have different values. */
  differIn?: Readonly<Record<string, boolean>>
}

/** Leaves out fields that can't narrow the list. */
export function bandParts<Row extends ListRow>(
  rows: readonly Row[],
  { differIn = {}, ...filtering }: BandSource<Row>,
): BandPart<Row>[] {
  const { table, filters } = filtering
  const fields = table.fields.filter(({ inBand }) => inBand)
  const loaded = fields.filter(({ id }) => differIn[id] === undefined)
  const sections = filterSections(rows, { ...filtering, table: { ...table, fields: loaded } })
  return fields.flatMap((field): BandPart<Row>[] => {
    const section = sections.find(({ id }) => id === field.id)
    if (field.kind === 'options' && section?.kind === 'options')
      return [{ kind: 'options', field, options: section.options }]
    // The selected values already have their own chips, so a button isn't needed.
    const isPicked = (filters[field.id] ?? []).length > 0
    return !isPicked && (section || differIn[field.id]) ? [{ kind: 'door', field }] : []
  })
}
