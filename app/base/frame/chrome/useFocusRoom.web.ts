import { type RefObject, useEffect } from 'react'
import { useFrameInsets } from './useFrameInsets'

type Scroller = { getScrollableNode(): HTMLElement | undefined }

/** What gets the focus by Tab comes into view clear of the bars that lie over the page. */
export function useFocusRoom(scroll: RefObject<unknown>): void {
  const { top, bottom } = useFrameInsets()
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent) => {
      const scroller = (scroll.current as Scroller | null)?.getScrollableNode()
      if (key !== 'Tab' || !scroller) return
      scroller.style.scrollPadding = `${top}px 0 ${bottom}px`
      // Left there, it would also move a list that goes back to its place.
      setTimeout(() => {
        scroller.style.scrollPadding = ''
      })
    }
    document.addEventListener('keydown', onKey, { capture: true })
    return () => document.removeEventListener('keydown', onKey, { capture: true })
  }, [scroll, top, bottom])
}
