import { useScreenBack } from '@fendles/app/base/frame/navigation/useScreenBack'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { toggled } from '@fendles/core/values/toggled'
import { type Dispatch, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { BrowserLevelPane, type LevelDoors } from './BrowserLevelPane'
import type { BrowserColumns } from './browserColumns'
import type { BrowserLibrary } from './browserLevel'
import { type BrowserAction, type BrowserState, snapshotIn } from './browserState'
import { LevelStrip } from './LevelStrip'
import { LocationRow } from './LocationRow'
import { PinnedRow } from './pinned/PinnedRow'

export type BrowserLevelsProps = {
  library: BrowserLibrary
  state: BrowserState
  dispatch: Dispatch<BrowserAction>
  columns: BrowserColumns
  doors: LevelDoors
  isSearching: boolean
  /** The id of a fendle that was just created. The tree may not contain it yet. */
  newFendleId: string | null
  onNewFendleShown(): void
  onOpenSort(): void
}

export function BrowserLevels({
  library,
  state,
  dispatch,
  isSearching,
  ...props
}: BrowserLevelsProps) {
  const { columns, doors, newFendleId, onNewFendleShown, onOpenSort } = props
  const { snapshot, sort } = state
  const { parentId } = snapshot
  const { tree } = library
  const { path, back, forward } = levelNavigation(tree, state)
  /** The levels that show their empty fendles, which are folded away at first. */
  const [openFolds, setOpenFolds] = useState<ReadonlySet<string | null>>(new Set())

  const returnTo = (level: FendleId | null) => {
    const selectedId = path.find((fendle) => fendle.parentId === level)?.id ?? null
    dispatch({ type: 'return', parentId: level, selectedId })
  }
  const goBack = () => {
    if (back !== undefined) returnTo(back)
  }
  // The tree may be outdated. Leave this level only if a new read doesn't contain its fendle either.
  const isMissing = parentId !== null && !tree.byId.has(parentId)
  const fresh = useFreshRead(isMissing ? fendleTreeRead() : null)
  const isLost = fresh?.every(({ id }) => id !== parentId) ?? false
  useEffect(() => {
    if (isLost) dispatch({ type: 'return', parentId: null, selectedId: null })
  }, [isLost, dispatch])
  const created = tree.byId.get(newFendleId ?? '')
  const showCreated = useEffectEvent((fendle: Fendle) => {
    const isOnThisLevel = fendle.parentId === parentId
    if (isOnThisLevel) dispatch({ type: 'select', parentId, id: fendle.id })
    else dispatch({ type: 'explore', parentId: fendle.parentId, selectedId: fendle.id })
    onNewFendleShown()
  })
  // A layout effect, so that the new row doesn't appear at one place and then move.
  useLayoutEffect(() => {
    if (created) showCreated(created)
  }, [created])
  useScreenBack(back !== undefined, goBack)
  // On small screens, the pinned cards would leave hardly any room for the rows.
  const isPinnedInList = columns.mode === 'single'
  const toggleFold = (level: string | null) => setOpenFolds((open) => toggled(open, level))

  return (
    <>
      <LocationRow
        path={path}
        sort={sort}
        onBack={goBack}
        onReturn={returnTo}
        onOpenContents={doors.onOpenContents}
        onOpenSort={onOpenSort}
      />
      {!isSearching && !isPinnedInList && <PinnedRow />}
      <LevelStrip
        width={columns.width}
        back={back}
        shown={parentId}
        forward={forward}
        depth={path.length}
        onBack={goBack}
        onForward={() => {
          if (forward !== undefined) dispatch({ type: 'explore', parentId: forward })
        }}
        renderLevel={(level, isInteractive) => (
          <BrowserLevelPane
            library={library}
            snapshot={isInteractive ? snapshot : snapshotIn(state, level)}
            sort={sort}
            isFoldOpen={openFolds.has(level)}
            onToggleEmptyFold={() => toggleFold(level)}
            columns={columns}
            head={!isSearching && isPinnedInList ? <PinnedRow /> : undefined}
            isInteractive={isInteractive}
            dispatch={dispatch}
            doors={doors}
          />
        )}
      />
    </>
  )
}

/** `back` and `forward` are undefined if there is nothing in that direction. Null means the top level. */
function levelNavigation(tree: FendleTree, { snapshot, history }: BrowserState) {
  const { parentId, selectedId } = snapshot
  const path = parentId === null ? [] : pathToFendle(tree.byId, parentId)
  const isThere = (id: string | null) => id === null || tree.byId.has(id)
  const cameFrom = history.findLast((past) => isThere(past.parentId))
  const above = path.at(-2)?.id ?? null
  const back = cameFrom ? cameFrom.parentId : above
  const canGoOn = selectedId !== null && tree.childrenOf(selectedId).length > 0
  return {
    /** From the top level down to the fendle whose children are shown. */
    path,
    back: parentId === null ? undefined : back,
    forward: canGoOn ? selectedId : undefined,
  }
}
