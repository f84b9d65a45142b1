import { type RefObject, useEffect, useRef } from 'react'

/** Whether one is still where something was begun, for what has to be said once it ends. */
export function useIsShown(): RefObject<boolean> {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}
