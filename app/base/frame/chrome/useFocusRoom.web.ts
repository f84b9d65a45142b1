import { type RefObject, useEffect } from 'react'
import { useFrameInsets } from './useFrameInsets'

type Scroller = { getScrollableNode(): HTMLElement | undefined }

/** Scrolls an element focused with Tab into view, so that it isn't covered by the header or tab bar. */
export function useFocusRoom(scroll: RefObject<unknown>): void {
  const { top, bottom } = useFrameInsets()
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent) => {
      const scroller = (scroll.current as Scroller | null)?.getScrollableNode()
      if (key !== 'Tab' || !scroller) return
      scroller.style.scrollPadding = `${top}px 0 ${bottom}px`
      // Removed again, because it would also affect a list that restores its scroll position.
      setTimeout(() => {
        scroller.style.scrollPadding = ''
      })
    }
    document.addEventListener('keydown', onKey, { capture: true })
    return () => document.removeEventListener('keydown', onKey, { capture: true })
  }, [scroll, top, bottom])
}
