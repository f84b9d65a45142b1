import { createContext, type RefObject, useRef } from 'react'
import type { HostInstance } from 'react-native'

/** `down` says how far down in the part the line is, from 0 to 1. */
type Follow = (part: HostInstance, down: number) => Promise<void>

/** Keeps a line of the card in sight, unless the person reads elsewhere; null outside a card. */
export const CardFollowContext = createContext<Follow | null>(null)

/** Whoever moves the card by hand is left alone for so long. */
const READING_MS = 4000
/** A scroll of our own takes less. */
const OWN_SCROLL_MS = 700
/** How far down the card a line then stands that was out of sight. */
const SHARE_ABOVE = 0.3
const LINE_HEIGHT = 28

type Options = {
  scroll: RefObject<{ scrollTo(to: { y: number; animated: boolean }): void } | null>
  /** What the card is seen through. */
  page: RefObject<HostInstance | null>
  /** How much of the page's foot lies below the window. */
  hidden: number
  /** Holds all that the card draws. */
  card: RefObject<HostInstance | null>
}

export function useCardFollow({ scroll, page, hidden, card }: Options) {
  const ours = useRef({ offset: 0, scrolledAt: 0 })
  const movedAt = useRef(0)
  const newest = useRef(0)
  const follow: Follow = async (part, down) => {
    newest.current += 1
    const own = newest.current
    // Where a scroll of our own leads shows once it is over.
    const rest = ours.current.scrolledAt + OWN_SCROLL_MS - Date.now()
    if (rest > 0) await new Promise((end) => setTimeout(end, rest))
    if (own !== newest.current || !page.current || !card.current) return
    const now = Date.now()
    const seen = await frameOf(page.current)
    const offset = seen.top - (await frameOf(card.current)).top
    if (Math.abs(offset - ours.current.offset) > 1) {
      ours.current.offset = offset
      movedAt.current = now
    }
    const { top, height } = await frameOf(part)
    const line = top + (height - LINE_HEIGHT) * down - seen.top
    const room = seen.height - hidden
    const isInSight = line >= 0 && line + LINE_HEIGHT <= room
    if (isInSight || now - movedAt.current < READING_MS) return
    ours.current = { offset: Math.max(0, offset + line - room * SHARE_ABOVE), scrolledAt: now }
    scroll.current?.scrollTo({ y: ours.current.offset, animated: true })
  }
  return {
    follow,
    /** Nobody has moved the card by hand, so it goes on following. */
    toTop(): void {
      ours.current = { offset: 0, scrolledAt: 0 }
      scroll.current?.scrollTo({ y: 0, animated: false })
    },
  }
}

function frameOf(view: HostInstance): Promise<{ top: number; height: number }> {
  return new Promise((resolve) =>
    view.measureInWindow((_left, top, _width, height) => resolve({ top, height })),
  )
}
