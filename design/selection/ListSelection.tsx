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
  /** The search or filter of the list. When it changes, the selection is cleared. */
  query?: string
}

/** Lets the person select several rows of a list and act on them together. */
export function ListSelection<Row extends SelectableRecord>(props: Props<Row>) {
  const { owner, query = '', ...list } = props
  const ids = list.rows.map(({ id }) => id)
  const selection = useSelectionMode(ids, `${owner} ${query}`)
  return <ListSelectionBoundary key={owner ?? 'signed-out'} selection={selection} {...list} />
}

type BoundaryProps<Row extends SelectableRecord> = ListProps<Row> & { selection: Selection }

function ListSelectionBoundary<Row extends SelectableRecord>(props: BoundaryProps<Row>) {
  const { rows, selection, children, actions } = props
  const current = new Map(rows.map((row) => [row.id, row]))
  const seen = useEverSeen(rows, current)
  const entry = useEntry(selection.beginWith, current)

  const bar = selection.active && actions(selection, pick(selection.selectedIds, seen))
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
 * All rows that the list has ever contained, because a selected row may have left it, for instance because of a
 * filter.
 */
function useEverSeen<Row>(rows: readonly Row[], current: ReadonlyMap<string, Row>) {
  const [seen, setSeen] = useState({ rows, byId: current })
  if (seen.rows !== rows) setSeen({ rows, byId: new Map([...seen.byId, ...current]) })
  return seen.byId
}

/**
 * Starts a selection with one row, if that is still in the list. The returned value doesn't change when the rows
 * do.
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
