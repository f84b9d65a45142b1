import type { FendleSort } from '@fendles/app/parts/fendles/fendleSorts'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type Dispatch, type ReactElement, useLayoutEffect, useRef } from 'react'
import type { BrowserColumns } from './browserColumns'
import { type BrowserLibrary, browserLevel } from './browserLevel'
import { selectionIn } from './browserSelection'
import type { BrowserAction, BrowserSnapshot } from './browserState'
import type { LevelPaneProps } from './LevelPaneProps'
import { LevelWithPreview } from './levels/LevelWithPreview'

type Props = {
  library: BrowserLibrary
  snapshot: BrowserSnapshot
  sort: FendleSort
  isFoldOpen: boolean
  onToggleEmptyFold(): void
  columns: BrowserColumns
  head?: ReactElement
  isInteractive: boolean
  dispatch: Dispatch<BrowserAction>
  doors: LevelDoors
}

/** Actions that open a page or a sheet. */
export type LevelDoors = Pick<LevelPaneProps, 'onOpenContents' | 'onEditFendle'> & {
  onCreateFendle(parentId: string | null): void
}

export function BrowserLevelPane({
  library,
  snapshot,
  sort,
  isFoldOpen,
  isInteractive,
  ...props
}: Props) {
  const { dispatch, doors, ...pane } = props
  const { parentId, query } = snapshot
  const { tree } = library
  const level = browserLevel(library, { parentId, query, sort, isFoldOpen })
  // While a level slides in, the row that will be selected is already highlighted.
  const selectedId = isInteractive
    ? snapshot.selectedId
    : selectionIn(level, { selectedId: snapshot.selectedId, rowIds: [] })

  const rowIds = useRef<readonly FendleId[]>([])
  // A layout effect, so that the rows are never painted without a selected one.
  useLayoutEffect(() => {
    const validId = selectionIn(level, { selectedId, rowIds: rowIds.current })
    rowIds.current = level.rows.map(({ id }) => id)
    if (isInteractive && validId !== selectedId) dispatch({ type: 'select', parentId, id: validId })
  }, [level, parentId, selectedId, isInteractive, dispatch])

  const select = (id: FendleId) => dispatch({ type: 'select', parentId, id })
  const explore = (id: FendleId) => dispatch({ type: 'explore', parentId: id })
  const openSelected = (id: FendleId) =>
    tree.childrenOf(id).length > 0 ? explore(id) : doors.onOpenContents(id)
  return (
    <LevelWithPreview
      {...pane}
      {...doors}
      level={level}
      selectedId={selectedId}
      isInteractive={isInteractive}
      scrollAnchor={snapshot}
      onScrolled={(anchor) => dispatch({ type: 'scroll', parentId, anchor })}
      onSelectFendle={(id) => (id === selectedId ? openSelected(id) : select(id))}
      onFocusSelect={select}
      onExplore={explore}
      onOpenChild={(id) => {
        const containingId = tree.byId.get(id)?.parentId ?? null
        dispatch({ type: 'explore', parentId: containingId, selectedId: id })
      }}
      onCreateFendle={() => doors.onCreateFendle(parentId)}
      onClearSearch={() => dispatch({ type: 'end-search' })}
    />
  )
}
