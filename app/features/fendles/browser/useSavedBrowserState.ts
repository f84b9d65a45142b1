import { useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { useClient } from '@fendles/app/base/library/useClient'
import { type Dispatch, useEffect, useEffectEvent, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { type BrowserAction, type BrowserState, INITIAL_BROWSER_STATE } from './browserState'
import { readBrowserState, serializeBrowserState, writeBrowserState } from './savedBrowserState'

/** Loads and saves the fendle browser's state. Returns whether it is loaded. */
export function useSavedBrowserState(
  state: BrowserState,
  dispatch: Dispatch<BrowserAction>,
): boolean {
  const library = useClient()
  const isShown = useTabSubscribed()
  const [isLoaded, setLoaded] = useState(false)
  const savedText = useRef<string | null>(null)

  useEffect(() => {
    let isOpen = true
    const open = (saved = INITIAL_BROWSER_STATE) => {
      if (!isOpen) return
      savedText.current = serializeBrowserState(saved)
      dispatch({ type: 'hydrate', saved })
      setLoaded(true)
    }
    // If the state can't be read, the fendle browser opens at the top level, which only costs a few taps.
    readBrowserState(library).then(open, () => open())
    return () => {
      isOpen = false
    }
  }, [library, dispatch])

  const save = useEffectEvent(() => {
    const text = serializeBrowserState(state)
    if (!isLoaded || text === savedText.current) return
    savedText.current = text
    writeBrowserState(library, text).catch(() => {
      // Save again at the next opportunity.
      savedText.current = null
    })
  })
  useEffect(() => {
    if (!isShown) save()
  }, [isShown])
  // Save immediately when one of these changes, because web browsers don't report in time that the page is reloaded.
  const { face, sort, library: shelves } = state
  const { parentId } = state.snapshot
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs after these changes, but not while scrolling
  useEffect(() => save(), [face, sort, shelves.sort, parentId])
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (next) => {
      if (next !== 'active') save()
    })
    return () => leaving.remove()
  }, [])
  return isLoaded
}
