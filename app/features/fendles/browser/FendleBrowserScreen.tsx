import type { FendleId } from '@fendles/core/ids/recordId'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { useReducer, useState } from 'react'
import { openFendle } from '../../../base/frame/navigation/openFendle'
import { ScreenFrame } from '../../../base/frame/ScreenFrame'
import { type BrowserSort, browserSorts } from '../../../parts/fendles/browserSort'
import { FendleEditor, type FendleEditorSubject } from '../../../parts/fendles/editor/FendleEditor'
import { useFendleTree } from '../../../parts/fendles/fendleReads'
import { OrderSheet } from '../../../parts/lists/OrderSheet'
import { BrowserBody } from './BrowserBody'
import { BrowserRoom } from './BrowserRoom'
import { BrowserSearch } from './BrowserSearch'
import { browserStateAt, FIRST_SPOT, fendleBrowserReducer } from './browserState'
import { useSavedSpot } from './useSavedSpot'
import { useSpotOfLink } from './useSpotOfLink'

const sorts = Object.keys(browserSorts) as BrowserSort[]

/** The tab where one looks through the tree of fendles. */
export function FendleBrowserScreen() {
  const [state, dispatch] = useReducer(fendleBrowserReducer, FIRST_SPOT, browserStateAt)
  const isSpotFound = useSavedSpot(state, dispatch)
  useSpotOfLink(isSpotFound, dispatch)
  const [isSearchOpen, setSearchOpen] = useState(false)
  const [isSortOpen, setSortOpen] = useState(false)
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const [newFendleId, setNewFendleId] = useState<string | null>(null)
  const { parentId, query } = state.snapshot
  const isSearching = isSearchOpen || query.trim() !== ''
  const { data: tree } = useFendleTree()
  // At first there is the Inbox alone.
  const canSearch = tree.byId.size > 1
  const endSearch = () => {
    setSearchOpen(false)
    dispatch({ type: 'end-search' })
  }
  const doors = {
    onOpenContents: openFendle,
    onEditFendle: (id: FendleId) => setEdited({ kind: 'fendle', id }),
    onCreateFendle: (within: FendleId | null) => setEdited({ kind: 'new', parentId: within }),
  }
  return (
    <ScreenFrame
      pinned
      testID="fendle-browser"
      title="Fendles"
      controls={
        canSearch &&
        !isSearching && (
          <HeaderCircles searchLabel="Search fendles" onSearch={() => setSearchOpen(true)} />
        )
      }
    >
      <BrowserRoom>
        {(columns) => (
          <>
            {isSearching && (
              <BrowserSearch
                parentId={parentId}
                query={query}
                onChange={(text) => dispatch({ type: 'search', query: text })}
                onCancel={endSearch}
              />
            )}
            {isSpotFound && (
              <BrowserBody
                state={state}
                dispatch={dispatch}
                columns={columns}
                doors={doors}
                isSearching={isSearching}
                newFendleId={newFendleId}
                onNewFendleShown={() => setNewFendleId(null)}
                onOpenSort={() => setSortOpen(true)}
              />
            )}
          </>
        )}
      </BrowserRoom>
      <OrderSheet
        visible={isSortOpen}
        orders={sorts}
        labels={browserSorts}
        current={state.sort}
        onSelect={(sort) => dispatch({ type: 'sort', sort })}
        onClose={() => setSortOpen(false)}
        testID="browser-sort-sheet"
      />
      <FendleEditor subject={edited} onClose={() => setEdited(null)} onCreated={setNewFendleId} />
    </ScreenFrame>
  )
}
