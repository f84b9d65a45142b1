import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { ignoreLift } from './ignoreLift'
import {
  ListActions,
  ListSelecting,
  ListSelectionContext,
  ListSelectionEntry,
  type SelectableRecord,
} from './listSelectionContext'
import { type Selection, useSelectionMode } from './useSelectionMode'

type ListProps<Row extends SelectableRecord> = {
  rows: readonly Row[]
  children: ReactNode
  /** Renders the toolbar for selection mode. `ScreenFrame` shows it at the bottom of the screen. */
  actions(selection: Selection, selectedRows: Row[]): ReactNode
}

type Props<Row extends SelectableRecord> = ListProps<Row> & {
  /** The signed-in person. */
  owner: string | null
  /** On the search page, the current search. When it changes, the selection is cleared. */
  query?: string
  /** The end of the list hasn't been read yet. “Select all shown” waits for it. */
  hasMore?: boolean
}

export function ListSelection<Row extends SelectableRecord>(props: Props<Row>) {
  const { owner, query = '', hasMore = false, ...list } = props
  const ids = list.rows.map(({ id }) => id)
  const selection = useSelectionMode(ids, { listKey: `${owner} ${query}`, hasMore })
  return <ListSelectionBoundary key={owner ?? 'signed-out'} selection={selection} {...list} />
}

type BoundaryProps<Row extends SelectableRecord> = ListProps<Row> & { selection: Selection }

function ListSelectionBoundary<Row extends SelectableRecord>(props: BoundaryProps<Row>) {
  const { rows, selection, children, actions } = props
  const current = new Map(rows.map((row) => [row.id, row]))
  const rowsSoFar = useRowsSoFar(rows, current)
  const entry = useEntry(selection.beginWith, current)

  const bar = selection.active && actions(selection, pick(selection.selectedIds, rowsSoFar))
  return (
    <ListSelecting value={selection.active}>
      <ListSelectionEntry value={entry}>
        <ListSelectionContext value={{ selection, rows: current }}>
          <ListActions value={bar}>{children}</ListActions>
        </ListSelectionContext>
      </ListSelectionEntry>
    </ListSelecting>
  )
}

function pick<Row>(ids: readonly string[], rows: ReadonlyMap<string, Row>): Row[] {
  return ids.flatMap((id) => rows.get(id) ?? [])
}

/**
 * All rows that the list has shown so far. A selected row that a filter hides stays selected, and actions still apply
 * to it.
 */
function useRowsSoFar<Row>(rows: readonly Row[], current: ReadonlyMap<string, Row>) {
  const [latest, setLatest] = useState({ rows, byId: current })
  if (latest.rows !== rows) setLatest({ rows, byId: new Map([...latest.byId, ...current]) })
  return latest.byId
}

/**
 * Returns functions for starting a selection with one row. They stay the same when the list changes, so that its rows
 * don't rerender.
 */
function useEntry(beginWith: Selection['beginWith'], current: ReadonlyMap<string, unknown>) {
  const latest = useRef(current)
  useLayoutEffect(() => {
    latest.current = current
  }, [current])
  return {
    canBeginWith: (id: string) => latest.current.has(id),
    beginWith: (id: string) => {
      if (!latest.current.has(id)) return
      beginWith(id)
      ignoreLift()
    },
  }
}
