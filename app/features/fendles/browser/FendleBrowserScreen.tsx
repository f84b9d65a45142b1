import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { useReducer, useState } from 'react'
import { BrowserFaces } from './BrowserFaces'
import { BrowserRoom } from './BrowserRoom'
import { BrowserSearch } from './BrowserSearch'
import {
  type BrowserFace,
  browserFaces,
  browserStateAt,
  fendleBrowserReducer,
  INITIAL_BROWSER_STATE,
  queryOf,
} from './browserState'
import { FendlesFace } from './FendlesFace'
import { LibraryFace } from './library/LibraryFace'
import { SharingNotice } from './SharingNotice'
import { useFendleFromLink } from './useFendleFromLink'
import { useSavedBrowserState } from './useSavedBrowserState'

const searchLabels = { fendles: 'Search fendles', library: 'Filter kinds' }

/** The tab for browsing the tree of fendles, or the library by kinds of things. */
export function FendleBrowserScreen() {
  const [state, dispatch] = useReducer(fendleBrowserReducer, INITIAL_BROWSER_STATE, browserStateAt)
  const isStateLoaded = useSavedBrowserState(state, dispatch)
  useFendleFromLink(isStateLoaded, dispatch)
  const [isSearchOpen, setSearchOpen] = useState(false)
  const { face } = state
  const query = queryOf(state)
  const isSearching = isSearchOpen || query.trim() !== ''
  const { data: tree } = useFendleTree()
  const within = face === 'fendles' && tree.byId.get(state.snapshot.parentId ?? '')
  // There is nothing to search while the Inbox is the only fendle.
  const canSearch = face === 'library' || tree.byId.size > 1
  const chooseFace = (next: BrowserFace) => {
    setSearchOpen(false)
    dispatch({ type: 'face', face: next })
  }
  const endSearch = () => {
    setSearchOpen(false)
    dispatch({ type: 'end-search' })
  }
  return (
    <ScreenFrame
      pinned
      testID="fendle-browser"
      name={browserFaces[face]}
      title={<BrowserFaces face={face} onChoose={chooseFace} />}
      controls={
        canSearch &&
        !isSearching && (
          <HeaderCircles searchLabel={searchLabels[face]} onSearch={() => setSearchOpen(true)} />
        )
      }
    >
      <BrowserRoom>
        {(columns) => (
          <>
            <SharingNotice />
            {isSearching && (
              <BrowserSearch
                key={face}
                label={within ? `Search in ${within.name}` : searchLabels[face]}
                query={query}
                onChange={(text) => dispatch({ type: 'search', query: text })}
                onCancel={endSearch}
              />
            )}
            {isStateLoaded && face === 'library' && (
              <LibraryFace
                view={state.library}
                onChange={(change) => dispatch({ type: 'look-at-library', change })}
                columns={columns}
              />
            )}
            {isStateLoaded && face === 'fendles' && (
              <FendlesFace
                state={state}
                dispatch={dispatch}
                columns={columns}
                isSearching={isSearching}
              />
            )}
          </>
        )}
      </BrowserRoom>
    </ScreenFrame>
  )
}
