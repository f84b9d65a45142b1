import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { PickerRoot } from '@fendles/design/pickers/fendleFilterRows'
import { fendlePigment } from '../fendles/fendlePigment'
import { NO_VALUE, noValueLabel, timeOptions, valuesReader } from './fieldValues'
import { type Filtering, filterRows } from './filterRows'
import type { ListContext, ListField, ListRow } from './listTable'

/** `id` is the id of the list field. */
export type FilterSection = { id: string; label: string } & (
  | { kind: 'fendles'; roots: PickerRoot[] }
  | { kind: 'options'; options: FilterOption[] }
  | { kind: 'words'; words: readonly string[] }
)

export type FilterOption = {
  id: string
  label: string
  /** How many items the list would have if only this value of the field were selected. */
  count?: number
  picked: boolean
}

/** Includes only fields that can narrow the list or already do. */
export function filterSections<Row extends ListRow>(
  rows: readonly Row[],
  filtering: Filtering<Row>,
): FilterSection[] {
  return filtering.table.fields.flatMap((field): FilterSection[] => {
    const picked = filtering.filters[field.id] ?? []
    const head = { id: field.id, label: field.label }
    if (field.kind === 'day' || field.kind === 'name' || field.kind === 'number') return []
    if (field.kind === 'words') return [{ ...head, kind: 'words', words: picked }]

    const all = tally(rows, field, filtering.context)
    const canNarrow = [...all.values()].some((count) => count < rows.length)
    if (!canNarrow && picked.length === 0) return []
    const passing = filterRows(rows, filtering, field.id)
    const counts = passing === rows ? all : tally(passing, field, filtering.context)
    if (field.kind === 'fendles') {
      const roots = fendleRoots(filtering.context.fendles, { all, counts, picked })
      return [{ ...head, kind: 'fendles', roots }]
    }
    const options = offered(field, all, picked).map(({ id, label }) => ({
      id,
      label,
      count: counts.get(id) ?? 0,
      picked: picked.includes(id),
    }))
    return [{ ...head, kind: 'options', options }]
  })
}

function tally<Row>(
  rows: readonly Row[],
  field: ListField<Row>,
  context: ListContext,
): ReadonlyMap<string, number> {
  const valuesOf = valuesReader(field, context)
  const counts = new Map<string, number>()
  for (const row of rows)
    for (const value of valuesOf(row)) counts.set(value, (counts.get(value) ?? 0) + 1)
  return counts
}

type Option = { id: string; label: string }

/** Selected values are always included, so that they can be deselected. */
function offered<Row>(
  field: ListField<Row>,
  counts: ReadonlyMap<string, number>,
  picked: readonly string[],
): readonly Option[] {
  const isOffered = ({ id }: Option) => counts.has(id) || picked.includes(id)
  const none = { id: NO_VALUE, label: noValueLabel(field) }
  if (field.kind === 'time') return timeOptions.filter(isOffered)
  const fixed = field.kind === 'options' ? field.options : undefined
  return [...(fixed ?? byFrequency(counts, picked)), none].filter(isOffered)
}

function byFrequency(counts: ReadonlyMap<string, number>, picked: readonly string[]): Option[] {
  const ids = [...new Set([...counts.keys(), ...picked])].filter((id) => id !== NO_VALUE)
  const countOf = (id: string) => counts.get(id) ?? 0
  return ids
    .sort((a, b) => countOf(b) - countOf(a) || a.localeCompare(b))
    .map((id) => ({ id, label: id }))
}

type Counted = {
  /** How many items of the whole list are on each fendle. */
  all: ReadonlyMap<string, number>
  /** How many items on each fendle pass the filters of all other fields. */
  counts: ReadonlyMap<string, number>
  picked: readonly string[]
}

/** Includes all fendles with items in the list, even if other filters hide these items. */
export function fendleRoots(tree: ListContext['fendles'], counted: Counted): PickerRoot[] {
  return nodesBelow(tree, null, counted).map((node) => ({
    ...node,
    pigment: fendlePigment(tree, node.id),
  }))
}

function nodesBelow(
  tree: FendleTree,
  parentId: FendleId | null,
  counted: Counted,
): Omit<PickerRoot, 'pigment'>[] {
  const { all, counts, picked } = counted
  return tree.childrenOf(parentId).flatMap(({ id, name }) => {
    const children = nodesBelow(tree, id, counted)
    const selected = picked.includes(id)
    if (!all.has(id) && !selected && children.length === 0) return []
    return [{ id, name, count: counts.get(id) ?? 0, selected, children }]
  })
}
