import { type RefObject, useEffect, useRef } from 'react'

/** Whether the component is still mounted. Check this before showing a result that arrives late. */
export function useIsMounted(): RefObject<boolean> {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}
