import { type ReactNode, useEffect, useRef } from 'react'
import { focusedPath, PAGE, returnFocus } from './returnFocus'

type Props = { isInFront: boolean; children: ReactNode }

/**
 * Remembers which control of a page had the focus. That control gets the focus back when the person returns to the
 * page. If the control disappears, one near it gets the focus.
 */
export function RememberedFocus({ isInFront, children }: Props) {
  const page = useRef<HTMLDivElement>(null)
  /** The focused element and its ancestors within the page. */
  const path = useRef<readonly Element[]>([])
  // Whether to show the focus ring, which mouse and touch users don't need.
  const hasRing = useRef(false)
  useEffect(() => {
    const { current: element } = page
    if (!isInFront || !element) return
    const returnIfLost = () => {
      if (document.activeElement !== document.body) return
      returnFocus(path.current, { focusVisible: hasRing.current })
    }
    returnIfLost()
    const changes = new MutationObserver(() => {
      if (path.current[0]?.isConnected === false) returnIfLost()
    })
    changes.observe(element, { childList: true, subtree: true })
    const keepPath = () => {
      const focused = focusedPath()
      // If the focus is in a page inside this one, only that inner page remembers it.
      path.current = focused.at(-1) === element ? focused : []
      hasRing.current = focused[0]?.matches(':focus-visible') ?? false
    }
    element.addEventListener('focusin', keepPath)
    return () => {
      changes.disconnect()
      element.removeEventListener('focusin', keepPath)
    }
  }, [isInFront])
  return (
    <div ref={page} {...{ [PAGE]: '' }} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}
