import { useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { useClient } from '@fendles/app/base/library/useClient'
import { type Dispatch, useEffect, useEffectEvent, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { type BrowserAction, type BrowserState, FIRST_SPOT } from './browserState'
import { readSpot, textOfSpot, writeSpot } from './savedSpot'

/**
 * Opens the browser where the person left it, and keeps the spot when they sort, go to
 * another level, or leave the tab or the app. Answers whether it has been found.
 */
export function useSavedSpot(state: BrowserState, dispatch: Dispatch<BrowserAction>): boolean {
  const library = useClient()
  const isShown = useTabSubscribed()
  const [isFound, setFound] = useState(false)
  const written = useRef<string | null>(null)

  useEffect(() => {
    let isOpen = true
    const open = (spot = FIRST_SPOT) => {
      if (!isOpen) return
      written.current = textOfSpot(spot)
      dispatch({ type: 'hydrate', spot })
      setFound(true)
    }
    // Without its spot the browser opens at the top, which costs the person a few taps.
    readSpot(library).then(open, () => open())
    return () => {
      isOpen = false
    }
  }, [library, dispatch])

  const save = useEffectEvent(() => {
    const text = textOfSpot(state)
    if (!isFound || text === written.current) return
    written.current = text
    writeSpot(library, text).catch(() => {
      // The next time tries again.
      written.current = null
    })
  })
  useEffect(() => {
    if (!isShown) save()
  }, [isShown])
  // Nothing tells in time that a browser reloads the page.
  const { face, sort, library: shelves } = state
  const { parentId } = state.snapshot
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every choice, not with every row that is scrolled past
  useEffect(() => save(), [face, sort, shelves.sort, parentId])
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (next) => {
      if (next !== 'active') save()
    })
    return () => leaving.remove()
  }, [])
  return isFound
}
