import { createContext, type RefObject, useRef } from 'react'
import type { HostInstance } from 'react-native'

/** `down` is the vertical position of the line within the part, from 0 to 1. */
type Follow = (part: HostInstance, down: number) => Promise<void>

/**
 * Scrolls the card to keep a line visible, such as the sentence being played, unless the person has just scrolled. Null
 * unless the card is visible and the rail fully open.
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
  /** The visible area in which the card scrolls. */
  page: RefObject<HostInstance | null>
  /** The height at the bottom of `page` that is below the window or too close to its edge. */
  hidden: number
  /** The view around the card's whole content. */
  card: RefObject<HostInstance | null>
}

export function useCardFollow({ scroll, page, hidden, card }: Options) {
  const lastAutoScroll = useRef({ offset: 0, scrolledAt: 0 })
  const movedAt = useRef(0)
  const latestRequest = useRef(0)
  const follow: Follow = async (part, down) => {
    latestRequest.current += 1
    const request = latestRequest.current
    // Wait for the previous automatic scroll to end, because the position is only correct then.
    const rest = lastAutoScroll.current.scrolledAt + AUTO_SCROLL_MS - Date.now()
    if (rest > 0) await new Promise((end) => setTimeout(end, rest))
    if (request !== latestRequest.current || !page.current || !card.current) return
    const now = Date.now()
    const seen = await frameOf(page.current)
    const offset = seen.top - (await frameOf(card.current)).top
    if (Math.abs(offset - lastAutoScroll.current.offset) > 1) {
      lastAutoScroll.current.offset = offset
      movedAt.current = now
    }
    const { top, height } = await frameOf(part)
    const line = top + (height - LINE_HEIGHT) * down - seen.top
    const room = seen.height - hidden
    const isVisible = line >= 0 && line + LINE_HEIGHT <= room
    if (isVisible || now - movedAt.current < SCROLL_PAUSE_MS) return
    lastAutoScroll.current = {
      offset: Math.max(0, offset + line - room * LINE_POSITION),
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
