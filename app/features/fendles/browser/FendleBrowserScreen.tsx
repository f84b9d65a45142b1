import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useLocalSearchParams } from 'expo-router'
import { type Dispatch, useEffect, useReducer, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrowserRoom } from './BrowserRoom'
import { BrowserSearch } from './BrowserSearch'
import {
  type BrowserAction,
  type BrowserFace,
  browserFaces,
  browserStateAt,
  fendleBrowserReducer,
  INITIAL_BROWSER_STATE,
  queryOf,
} from './browserState'
import { FendlesFace } from './FendlesFace'
import { LibraryFace } from './library/LibraryFace'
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
      fills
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
                onChange={(change) => dispatch({ type: 'change-library-view', change })}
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

type BrowserFacesProps = { face: BrowserFace; onChoose(face: BrowserFace): void }

/** The screen's title and a switch between the fendle tree and the library. */
function BrowserFaces({ face, onChoose }: BrowserFacesProps) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.names}>
      {(Object.keys(browserFaces) as BrowserFace[]).map((option) =>
        option === face ? (
          <AppText key={option} type="largeTitle" role="heading" aria-level={1}>
            {browserFaces[option]}
          </AppText>
        ) : (
          <PlainPressable
            key={option}
            target="glyph"
            aria-label={`Show ${browserFaces[option].toLowerCase()}`}
            onPress={() => onChoose(option)}
            testID={`browser-face-${option}`}
          >
            <AppText type="largeTitle" color={tertiary}>
              {browserFaces[option]}
            </AppText>
          </PlainPressable>
        ),
      )}
    </View>
  )
}

function useFendleFromLink(isStateLoaded: boolean, dispatch: Dispatch<BrowserAction>): void {
  const params = useLocalSearchParams<{ face?: string; parentId?: string; selectedId?: string }>()
  const parentId = fendleIdSchema.safeParse(params.parentId).data ?? null
  const selectedId = fendleIdSchema.safeParse(params.selectedId).data
  const face = params.face === 'library' ? 'library' : 'fendles'
  const hasFace = params.face !== undefined
  useEffect(() => {
    if (isStateLoaded && hasFace) dispatch({ type: 'face', face })
  }, [isStateLoaded, hasFace, face, dispatch])
  useEffect(() => {
    if (!isStateLoaded || (parentId === null && !selectedId)) return
    dispatch({ type: 'face', face: 'fendles' })
    dispatch({ type: 'explore', parentId, selectedId })
  }, [isStateLoaded, parentId, selectedId, dispatch])
}

const styles = StyleSheet.create({
  // With large text, the two names are shown one below the other.
  names: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s4 },
})
