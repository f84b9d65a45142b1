import { type RefObject, useEffect, useRef } from 'react'

/** Whether the component is still mounted, for results that are only shown there. */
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
