import type { FendleId } from '@fendles/core/ids/recordId'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { useReducer, useState } from 'react'
import { openFendle } from '../../../base/frame/navigation/openFendle'
import { ScreenFrame } from '../../../base/frame/ScreenFrame'
import { type BrowserSort, browserSorts } from '../../../parts/fendles/browserSort'
import { FendleEditor, type FendleEditorSubject } from '../../../parts/fendles/editor/FendleEditor'
import { useFendle, useFendleTree } from '../../../parts/fendles/fendleReads'
import { OrderSheet } from '../../../parts/lists/OrderSheet'
import { BrowserBody } from './BrowserBody'
import { BrowserFaces } from './BrowserFaces'
import { BrowserRoom } from './BrowserRoom'
import { BrowserSearch } from './BrowserSearch'
import { type BrowserFace, browserStateAt, FIRST_SPOT, fendleBrowserReducer } from './browserState'
import { LibraryFace } from './library/LibraryFace'
import type { LibraryView } from './library/libraryView'
import { useSavedSpot } from './useSavedSpot'
import { useSpotOfLink } from './useSpotOfLink'

const sorts = Object.keys(browserSorts) as BrowserSort[]

/** The tab where one looks through the tree of fendles, and through the library by its kinds. */
export function FendleBrowserScreen() {
  const [state, dispatch] = useReducer(fendleBrowserReducer, FIRST_SPOT, browserStateAt)
  const isSpotFound = useSavedSpot(state, dispatch)
  useSpotOfLink(isSpotFound, dispatch)
  const [isSearchOpen, setSearchOpen] = useState(false)
  const [isSortOpen, setSortOpen] = useState(false)
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const [newFendleId, setNewFendleId] = useState<string | null>(null)
  const { face, library } = state
  const { parentId } = state.snapshot
  const { data: parent } = useFendle(parentId)
  const isLibrary = face === 'library'
  const query = isLibrary ? library.query : state.snapshot.query
  const lookAtLibrary = (change: Partial<LibraryView>) =>
    dispatch({ type: 'look-at-library', change })
  const searchLabel = isLibrary ? 'Search the library' : 'Search fendles'
  const isSearching = isSearchOpen || query.trim() !== ''
  const { data: tree } = useFendleTree()
  // At first there is the Inbox alone.
  const canSearch = isLibrary || tree.byId.size > 1
  const endSearch = () => {
    setSearchOpen(false)
    if (isLibrary) lookAtLibrary({ query: '' })
    else dispatch({ type: 'end-search' })
  }
  const search = (text: string) => {
    if (isLibrary) lookAtLibrary({ query: text })
    else dispatch({ type: 'search', query: text })
  }
  const chooseFace = (next: BrowserFace) => {
    setSearchOpen(false)
    dispatch({ type: 'face', face: next })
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
      title={<BrowserFaces face={face} onChoose={chooseFace} />}
      controls={
        canSearch &&
        !isSearching && (
          <HeaderCircles searchLabel={searchLabel} onSearch={() => setSearchOpen(true)} />
        )
      }
    >
      <BrowserRoom>
        {(columns) => (
          <>
            {isSearching && (
              <BrowserSearch
                key={face}
                label={!isLibrary && parent ? `Search in ${parent.name}` : searchLabel}
                query={query}
                onChange={search}
                onCancel={endSearch}
              />
            )}
            {isSpotFound && isLibrary && (
              <LibraryFace view={library} onChange={lookAtLibrary} columns={columns} />
            )}
            {isSpotFound && !isLibrary && (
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
