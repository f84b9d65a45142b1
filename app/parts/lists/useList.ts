import { useMemo, useState } from 'react'
import type { ReadResult } from '../../base/library/useRead'
import { arrangeRows, isHeading, type ListItem } from './arrangeRows'
import { filterRows, liveFilters, pickCount } from './filterRows'
import type { ListRow, ListSort, ListSurroundings, ListTable, ListView } from './listTable'
import type { ChangeView, ListChoices } from './useListView'

export type ListSource<Row extends ListRow> = ReadResult<readonly Row[]> & {
  /** There are more rows than these, which are the first ones in the list's usual order. */
  isBeginning: boolean
  /** The values are still read by which the person just chose to sort, group or filter. */
  isBehind: boolean
  /** All is there that the filter sheet counts. */
  canCount: boolean
  /** Of fields whose values aren't read: whether the rows differ in them. */
  differIn?: Readonly<Record<string, boolean>>
}

export type List<Row extends ListRow> = {
  table: ListTable<Row>
  around: ListSurroundings
  /** With the filters that still mean something. */
  view: ListView
  change: ChangeView
  source: ListSource<Row>
  /** Those that pass the filters. */
  passing: readonly Row[]
  items: readonly ListItem<Row>[]
  /** What to draw of them: a list that has drawn a few rows knows how high the others are. */
  drawnItems: readonly ListItem<Row>[]
  /** Changes with the person's choices; the list then begins at its top again. */
  arrangement: string
  /** The first row is in view, and a new one before it has to show. */
  isAtTop: boolean
  /** The person's order isn't known yet, or not all the rows that it takes. */
  isWaiting: boolean
  /** The rows in view and some around them, whose words have to be there. */
  idsInView: readonly Row['id'][]
  showFrom(index: number): void
}

/** How far the list scrolls until other rows are read, and how many on each side are. */
const STEP = 25
const ROWS_AHEAD = 50
/** Some more than a screen holds. */
const FIRST_ROWS = 40

/** Brings the rows of a list into the form that the person chose. */
export function useList<Row extends ListRow>(
  table: ListTable<Row>,
  parts: { source: ListSource<Row>; choices: ListChoices; around: ListSurroundings },
): List<Row> {
  const { source, choices, around } = parts
  const [drawn, setDrawn] = useState<{ arrangement: string; top: number } | null>(null)
  const arranged = useArranged(table, { rows: source.data, view: choices.view, around })
  const { view, items, arrangement } = arranged
  const isDrawn = drawn?.arrangement === arrangement
  const top = isDrawn ? drawn.top : 0
  return {
    ...arranged,
    table,
    around,
    change: choices.change,
    source,
    drawnItems: isDrawn ? items : items.slice(0, FIRST_ROWS),
    isAtTop: top === 0,
    isWaiting: !choices.isKnown || source.isBehind || (source.isBeginning && !isUsual(table, view)),
    idsInView: items
      .slice(Math.max(0, top - ROWS_AHEAD), top + STEP + ROWS_AHEAD)
      .flatMap((item) => (isHeading(item) ? [] : item.id)),
    showFrom(index) {
      const top = Math.ceil(index / STEP) * STEP
      // The list tells of its rows whenever it is drawn; drawing it again for that would never end.
      setDrawn((now) =>
        now?.arrangement === arrangement && now.top === top ? now : { arrangement, top },
      )
    },
  }
}

type Arranging<Row> = { rows: readonly Row[]; view: ListView; around: ListSurroundings }

/**
 * With 50,000 rows this took half of the frames of a fast scroll, as long as it was done again for
 * every few rows that pass; the compiler by itself would.
 */
function useArranged<Row extends ListRow>(
  table: ListTable<Row>,
  { rows, view, around }: Arranging<Row>,
) {
  return useMemo(() => {
    const filters = liveFilters({ table, filters: view.filters, around })
    const liveView = { ...view, filters }
    const passing = filterRows(rows, { table, filters, around })
    const items = arrangeRows(passing, { table, view: liveView, around })
    return { view: liveView, passing, items, arrangement: JSON.stringify(liveView) }
  }, [table, rows, view, around])
}

/** The list is as it was before the person chose anything. */
export function isUsual<Row extends ListRow>(
  table: ListTable<Row>,
  { sort, group, filters }: ListView,
) {
  return isSortedAsUsual(table, sort) && group === null && pickCount(filters) === 0
}

export function isSortedAsUsual<Row extends ListRow>(table: ListTable<Row>, sort: ListSort) {
  return sort.by === table.sortedBy && !sort.reversed
}

/** The fields whose values are needed of all rows: what sorts, groups and filters the list. */
export function fieldsInUse({ sort, group, filters }: ListView): string[] {
  const filtering = Object.keys(filters).filter((field) => filters[field]?.length)
  return [sort.by, ...(group === null ? [] : [group]), ...filtering]
}
