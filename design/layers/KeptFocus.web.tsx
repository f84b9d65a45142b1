import { type ReactNode, useEffect, useRef } from 'react'
import { focusedPlace, PAGE, returnFocus } from './returnFocus'

type Props = { isInFront: boolean; children: ReactNode }

/**
 * A page in which the keyboard and screen readers keep their place: as one comes back to it, and as the
 * control that was pressed vanishes.
 */
export function KeptFocus({ isInFront, children }: Props) {
  const page = useRef<HTMLDivElement>(null)
  const place = useRef<readonly Element[]>([])
  // Whoever points at things needs no ring.
  const hasRing = useRef(false)
  useEffect(() => {
    const { current: element } = page
    if (!isInFront || !element) return
    const returnIfLost = () => {
      if (document.activeElement !== document.body) return
      returnFocus(place.current, { focusVisible: hasRing.current })
    }
    returnIfLost()
    const changes = new MutationObserver(() => {
      if (place.current[0]?.isConnected === false) returnIfLost()
    })
    changes.observe(element, { childList: true, subtree: true })
    const keepPlace = () => {
      const focused = focusedPlace()
      // A page can hold others, which keep their own. It then has no place to go back to itself.
      place.current = focused.at(-1) === element ? focused : []
      hasRing.current = focused[0]?.matches(':focus-visible') ?? false
    }
    element.addEventListener('focusin', keepPlace)
    return () => {
      changes.disconnect()
      element.removeEventListener('focusin', keepPlace)
    }
  }, [isInFront])
  return (
    <div ref={page} {...{ [PAGE]: '' }} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}
