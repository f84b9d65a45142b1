import { type Dispatch, useEffect, useEffectEvent, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { useTabSubscribed } from '../../../base/frame/tabs/tabQueries'
import { useClient } from '../../../base/library/useClient'
import { type BrowserAction, type BrowserState, FIRST_PLACE } from './browserState'
import { readPlace, textOfPlace, writePlace } from './savedPlace'

/**
 * Opens the browser where the person left it, and keeps the place when they leave the tab or the
 * app. Answers whether it has been found.
 */
export function useSavedPlace(state: BrowserState, dispatch: Dispatch<BrowserAction>): boolean {
  const library = useClient()
  const isShown = useTabSubscribed()
  const [isFound, setFound] = useState(false)
  const written = useRef<string | null>(null)

  useEffect(() => {
    let isOpen = true
    const open = (place = FIRST_PLACE) => {
      if (!isOpen) return
      written.current = textOfPlace(place)
      dispatch({ type: 'hydrate', place })
      setFound(true)
    }
    // Without its place the browser opens at the top, which costs the person a few taps.
    readPlace(library).then(open, () => open())
    return () => {
      isOpen = false
    }
  }, [library, dispatch])

  const save = useEffectEvent(() => {
    const text = textOfPlace(state)
    if (!isFound || text === written.current) return
    written.current = text
    writePlace(library, text).catch(() => {
      // The next time tries again.
      written.current = null
    })
  })
  useEffect(() => {
    if (!isShown) save()
  }, [isShown])
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (next) => {
      if (next !== 'active') save()
    })
    return () => leaving.remove()
  }, [])
  return isFound
}
