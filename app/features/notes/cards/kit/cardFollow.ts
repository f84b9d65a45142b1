import { createContext, type RefObject, useRef } from 'react'
import type { HostInstance } from 'react-native'

/** Scrolls a line of `part` into view. `down` is its position, from 0 at the top of `part` to 1 at the bottom. */
type Follow = (part: HostInstance, down: number) => Promise<void>

/**
 * Keeps a line of the card visible, such as the sentence being played, unless the person has just
 * scrolled. Null unless the card is visible and the sheet that contains it is fully open.
 */
export const CardFollowContext = createContext<Follow | null>(null)

/** How long automatic scrolling pauses after the person has scrolled the card. */
const SCROLL_PAUSE_MS = 4000
/** The maximum duration of an automatic scroll. */
const AUTO_SCROLL_MS = 700
/** Where a line is placed when it is scrolled into view, as a share of the visible height from the top. */
const LINE_POSITION = 0.3
const LINE_HEIGHT = 28

type Options = {
  scroll: RefObject<{ scrollTo(to: { y: number; animated: boolean }): void } | null>
  /** The view in which the card scrolls. */
  page: RefObject<HostInstance | null>
  /** The height of the part of `page` that is below the window's bottom edge or too close to it. */
  hidden: number
  /** The view around the card's whole content. */
  card: RefObject<HostInstance | null>
}

export function useCardFollow({ scroll, page, hidden, card }: Options) {
  const lastAutoScroll = useRef({ offset: 0, scrolledAt: 0 })
  const personScrolledAt = useRef(0)
  const latestRequest = useRef(0)
  const follow: Follow = async (part, down) => {
    latestRequest.current += 1
    const request = latestRequest.current
    // Wait for the previous automatic scroll to end, so that it isn't mistaken for scrolling by the
    // person.
    const remainingMs = lastAutoScroll.current.scrolledAt + AUTO_SCROLL_MS - Date.now()
    if (remainingMs > 0) await new Promise((end) => setTimeout(end, remainingMs))
    if (request !== latestRequest.current || !page.current || !card.current) return
    const now = Date.now()
    const pageFrame = await frameOf(page.current)
    const offset = pageFrame.top - (await frameOf(card.current)).top
    if (Math.abs(offset - lastAutoScroll.current.offset) > 1) {
      lastAutoScroll.current.offset = offset
      personScrolledAt.current = now
    }
    const { top, height } = await frameOf(part)
    const line = top + (height - LINE_HEIGHT) * down - pageFrame.top
    const visibleHeight = pageFrame.height - hidden
    const isVisible = line >= 0 && line + LINE_HEIGHT <= visibleHeight
    if (isVisible || now - personScrolledAt.current < SCROLL_PAUSE_MS) return
    lastAutoScroll.current = {
      offset: Math.max(0, offset + line - visibleHeight * LINE_POSITION),
      scrolledAt: now,
    }
    scroll.current?.scrollTo({ y: lastAutoScroll.current.offset, animated: true })
  }
  return {
    follow,
    /** Scrolls to the top without counting it as scrolling by the person, so that automatic scrolling continues. */
    toTop(): void {
      lastAutoScroll.current = { offset: 0, scrolledAt: 0 }
      scroll.current?.scrollTo({ y: 0, animated: false })
    },
  }
}

function frameOf(view: HostInstance): Promise<{ top: number; height: number }> {
  return new Promise((resolve) =>
    view.measureInWindow((_left, top, _width, height) => resolve({ top, height })),
  )
}
