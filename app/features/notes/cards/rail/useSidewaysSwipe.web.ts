import { type RefObject, useEffect } from 'react'
import type { HostInstance } from 'react-native'

/**
 * While the rail isn't fully open, its sheet blocks touch scrolling, so that cards can't scroll up
 * or down. This hook still lets people swipe sideways between cards.
 */
export function useSidewaysSwipe(page: RefObject<HostInstance | null>): void {
  useEffect(() => {
    const element = page.current as unknown as HTMLElement
    let start: Touch | undefined
    const begin = ({ touches }: TouchEvent) => {
      start = touches[0]
    }
    const move = (event: TouchEvent) => {
      const [current] = event.touches
      if (!start || !current) return
      const isSideways =
        Math.abs(current.clientX - start.clientX) > Math.abs(current.clientY - start.clientY)
      if (isSideways) event.stopPropagation()
    }
    const options = { capture: true, passive: true }
    element.addEventListener('touchstart', begin, options)
    element.addEventListener('touchmove', move, options)
    return () => {
      element.removeEventListener('touchstart', begin, options)
      element.removeEventListener('touchmove', move, options)
    }
  }, [page])
}
