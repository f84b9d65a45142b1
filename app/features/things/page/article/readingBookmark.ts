import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

const bookmarkSchema = z.object({
  /** How far the page was scrolled, in points. */
  offsetY: z.number().transform((offset) => Math.max(0, Math.round(offset))),
  /** The paragraph that stood at the top: its place in the text. */
  sectionKey: z.string().trim().min(1).nullable().catch(null),
})

/** Where somebody stopped reading. */
export type ReadingBookmark = z.infer<typeof bookmarkSchema>

export function parseReadingBookmark(text: string | null): ReadingBookmark | null {
  return (text && bookmarkSchema.safeParse(parsedJson(text)).data) || null
}

/** Where the paragraphs of a text begin on its page, and where the last one ends. */
type TextLayout = { starts: readonly number[]; end: number }

/** The paragraph that stands at `y`, or the first one where that is still to come. */
function paragraphAt({ starts }: TextLayout, y: number): number {
  return Math.max(
    0,
    starts.findLastIndex((start) => start <= y),
  )
}

type Scrolled = {
  offsetY: number
  /** What the bar covers at the top. */
  covered: number
}

/** Nearer to the top, an article opens at its top. */
const MIN_OFFSET = 120

export function bookmarkAt(
  layout: TextLayout,
  { offsetY, covered }: Scrolled,
): ReadingBookmark | null {
  if (offsetY < MIN_OFFSET) return null
  return {
    offsetY: Math.round(offsetY),
    sectionKey: String(paragraphAt(layout, offsetY + covered)),
  }
}

/** How far to scroll to a bookmark. With text of another size, its paragraph stands elsewhere now. */
export function offsetOf(
  { offsetY, sectionKey }: ReadingBookmark,
  { layout, covered }: { layout: TextLayout; covered: number },
): number {
  const start = layout.starts[Number(sectionKey ?? Number.NaN)]
  const isThere = String(paragraphAt(layout, offsetY + covered)) === sectionKey
  return start === undefined || isThere ? offsetY : Math.max(0, start - covered)
}

/** How much of a text has been read, from 0 to 1. All of one that needs no scrolling. */
export function computeReadingProgress(
  offsetY: number,
  { viewportHeight, end }: { viewportHeight: number; end: number },
): number {
  if (viewportHeight <= 0 || end <= 0) return 0
  if (end <= viewportHeight) return 1
  return Math.min(1, Math.max(0, offsetY / (end - viewportHeight)))
}
