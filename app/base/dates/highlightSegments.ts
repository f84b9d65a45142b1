import type { DateHighlight } from '@fendles/core/dates/phrases/detectDateSpans'

type HighlightSegment = { text: string; isDate: boolean }

/** `highlights` must be in order and not overlap. */
export function buildHighlightSegments(
  text: string,
  highlights: readonly Pick<DateHighlight, 'start' | 'end'>[],
): HighlightSegment[] {
  const segments: HighlightSegment[] = []
  let cursor = 0
  for (const { start, end } of highlights) {
    segments.push({ text: text.slice(cursor, start), isDate: false })
    segments.push({ text: text.slice(start, end), isDate: true })
    cursor = end
  }
  segments.push({ text: text.slice(cursor), isDate: false })
  return segments.filter((segment) => segment.text !== '')
}
