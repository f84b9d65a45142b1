import { type ReactNode, useEffect, useRef } from 'react'
import { focusAgain, focusedPath, PAGE, returnFocus } from './returnFocus'

type Props = { isInFront: boolean; children: ReactNode }

/**
 * Remembers which control of a page had the focus. That control gets the focus back when the person returns to the
 * page. If the control disappears, the next one has the focus until it returns, for example with "Undo".
 */
export function RememberedFocus({ isInFront, children }: Props) {
  const page = useRef<HTMLDivElement>(null)
  /** The focused element and its ancestors within the page. */
  const path = useRef<readonly Element[]>([])
  useEffect(() => {
    const { current: element } = page
    if (!isInFront || !element) return
    const returnIfLost = () => {
      if (document.activeElement === document.body) returnFocus(path.current)
    }
    // If somebody was writing in a note on the previous page, its text keeps the focus a moment longer.
    if (isInOtherText(element)) returnFocus(path.current)
    else returnIfLost()
    /** A control that has disappeared, and the one that has the focus instead. */
    let replaced: { control: Element; by: Element | undefined } | undefined
    const changes = new MutationObserver(() => {
      const [control] = path.current
      if (control?.isConnected === false) {
        returnIfLost()
        replaced = { control, by: path.current[0] }
      } else if (
        replaced &&
        replaced.by === control &&
        document.activeElement?.tagName !== 'IFRAME'
      ) {
        focusAgain(replaced.control, element)
      }
    })
    // Lists draw a new row by changing the attributes of an old one.
    changes.observe(element, { childList: true, subtree: true, attributeFilter: ['data-testid'] })
    const keepPath = () => {
      const focused = focusedPath()
      // If the focus is in a page inside this one, only that inner page remembers it.
      path.current = focused.at(-1) === element ? focused : []
    }
    element.addEventListener('focusin', keepPath)
    // The control may have moved since it got the focus, and the key may remove it.
    element.addEventListener('keydown', keepPath)
    // Scrolling never moves the focus, even if the control has only moved to another part of the list.
    const forgetReplaced = () => {
      replaced = undefined
    }
    element.addEventListener('scroll', forgetReplaced, { capture: true })
    return () => {
      changes.disconnect()
      element.removeEventListener('focusin', keepPath)
      element.removeEventListener('keydown', keepPath)
      element.removeEventListener('scroll', forgetReplaced, { capture: true })
    }
  }, [isInFront])
  return (
    <div ref={page} {...{ [PAGE]: '' }} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

function isInOtherText(page: Element): boolean {
  const { activeElement } = document
  return activeElement?.tagName === 'IFRAME' && !page.contains(activeElement)
}
