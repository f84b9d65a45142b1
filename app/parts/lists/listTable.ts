import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'

/**
 * What a list can be sorted, filtered and grouped by. A page of the library is a table of its own
 * fields; everything else is done here, the same for all of them.
 */
export type ListTable<Row extends ListRow> = {
  /** Under this name the person's choices for the list are remembered. */
  name: string
  /** What a row is: "note". */
  noun: string
  fields: readonly ListField<Row>[]
  /** The field by which the list is sorted until the person chooses another one. */
  sortedBy: string
  /** The fields by which it can be grouped. */
  groups: readonly string[]
  /** Rows that end the list under a heading of their own, however it is grouped. */
  last?: { heading(count: number): string; holds(row: Row): boolean }
}

export type ListRow = { id: string }

export type ListField<Row> = {
  /** Remembered with the person's choices, so it stays the same for ever. */
  id: string
  /** Heads its part of the filter sheet: "Genre". */
  label: string
  /** Names the order that it gives: "Recently edited". Without it, one can't sort by the field. */
  sort?: string
  /** It can be filtered by right above the list, without the sheet. */
  inBand?: true
} & (
  | { kind: 'fendles'; valuesOf(row: Row): readonly FendleId[] }
  | {
      kind: 'options'
      valuesOf(row: Row): readonly string[]
      /** In their order. Without it, whatever the rows hold is an option, the most frequent first. */
      options?: readonly { id: string; label: string }[]
    }
  /** The person types the words to look for. */
  | { kind: 'words'; valuesOf(row: Row): readonly string[] }
  /** A stored time. */
  | { kind: 'time'; valueOf(row: Row): string | null }
  /** A day that something is for. Sorts only, the next one first. */
  | { kind: 'day'; valueOf(row: Row): string | null }
  /** Sorts only. */
  | { kind: 'name'; valueOf(row: Row): string | null }
  /** Sorts only, the smallest first unless it says otherwise. */
  | { kind: 'number'; valueOf(row: Row): number | null | undefined; largestFirst?: true }
)

/** What the person has chosen for a list. */
export type ListView = {
  sort: ListSort
  /** The field by which the list is grouped. */
  group: string | null
  filters: ListFilters
}

export type ListSort = { by: string; reversed: boolean }

/** By field: what a row must have one of, or, for words that were typed, all of. */
export type ListFilters = Readonly<Record<string, readonly string[]>>

/** What the words and places of a list depend on. */
export type ListSurroundings = {
  fendles: FendleTree<FendlePathNode & { color: string | null }>
  now: Date
  zone: string
}

export function defaultListView(table: Pick<ListTable<never>, 'sortedBy'>): ListView {
  return { sort: { by: table.sortedBy, reversed: false }, group: null, filters: {} }
}
