import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

const bookmarkSchema = z.object({
  /** In points. */
  offsetY: z.number().transform((offset) => Math.max(0, Math.round(offset))),
  /** The index of the paragraph at the top of the screen. */
  sectionKey: z.string().trim().min(1).nullable().catch(null),
})

export type ReadingBookmark = z.infer<typeof bookmarkSchema>

export function parseReadingBookmark(text: string | null): ReadingBookmark | null {
  return (text && bookmarkSchema.safeParse(parsedJson(text)).data) || null
}

/** The top edge of each paragraph, and the lower edge of the last one. */
type TextLayout = { starts: readonly number[]; end: number }

/** 0 if `y` is above the text. */
function paragraphAt({ starts }: TextLayout, y: number): number {
  return Math.max(
    0,
    starts.findLastIndex((start) => start <= y),
  )
}

type Scrolled = {
  offsetY: number
  /** The height of the header, which covers the top of the text. */
  covered: number
}

/** Positions closer to the top aren't stored. The article opens at its top instead. */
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

/** The saved offset, or the new position of the paragraph if it has moved, for example because of another text size. */
export function scrollOffsetOf(
  { offsetY, sectionKey }: ReadingBookmark,
  { layout, covered }: { layout: TextLayout; covered: number },
): number {
  const start = layout.starts[Number(sectionKey ?? Number.NaN)]
  const isThere = String(paragraphAt(layout, offsetY + covered)) === sectionKey
  return start === undefined || isThere ? offsetY : Math.max(0, start - covered)
}

/** From 0 to 1. */
export function computeReadingProgress(
  offsetY: number,
  { viewportHeight, end }: { viewportHeight: number; end: number },
): number {
  if (viewportHeight <= 0 || end <= 0) return 0
  if (end <= viewportHeight) return 1
  return Math.min(1, Math.max(0, offsetY / (end - viewportHeight)))
}
