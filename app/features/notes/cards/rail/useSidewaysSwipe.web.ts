import { type RefObject, useEffect } from 'react'
import type { HostInstance } from 'react-native'

/**
 * Lets people swipe to the next card in browsers while the sheet isn't fully open. Then the sheet blocks all touch
 * scrolling, to keep the card's rows in place. That would block sideways swipes too.
 */
export function useSidewaysSwipe(page: RefObject<HostInstance | null>): void {
  useEffect(() => {
    const element = page.current as unknown as HTMLElement
    let start: Touch | undefined
    const begin = ({ touches }: TouchEvent) => {
      start = touches[0]
    }
    const move = (event: TouchEvent) => {
      const [now] = event.touches
      if (!start || !now) return
      const isSideways =
        Math.abs(now.clientX - start.clientX) > Math.abs(now.clientY - start.clientY)
      if (isSideways) event.stopPropagation()
    }
    const early = { capture: true, passive: true }
    element.addEventListener('touchstart', begin, early)
    element.addEventListener('touchmove', move, early)
    return () => {
      element.removeEventListener('touchstart', begin, early)
      element.removeEventListener('touchmove', move, early)
    }
  }, [page])
}
