import { groupBy } from '../../values/groupBy'
import { findMarkSpans, type MarkPiece, type MarkSpan } from './markSpans'

type MarkBuilders<Item> = {
  text: (text: string) => Item
  /** Builds the item for a piece without paired markers. */
  piece: (index: number) => Item
  mark: (span: MarkSpan, items: Item[]) => Item
}

type MarkEvent = { piece: number; at: number; length: number; opens?: MarkSpan }

/** Rebuilds a list of pieces as a tree with underlines and highlights. Null if the pieces contain none. */
export function pairMarks<Item>(
  pieces: readonly MarkPiece[],
  build: MarkBuilders<Item>,
  markBits = 0,
): Item[] | null {
  const spans = findMarkSpans(pieces, markBits)
  if (spans.length === 0) return null
  const events = eventsByPiece(spans)
  const result: Item[] = []
  const open: { span: MarkSpan; items: Item[] }[] = []
  const add = (item: Item) => (open.at(-1)?.items ?? result).push(item)

  pieces.forEach((piece, index) => {
    const markers = events.get(index)
    if (piece.kind !== 'text' || !markers) {
      add(build.piece(index))
      return
    }
    let position = 0
    for (const marker of markers) {
      if (marker.at > position) add(build.text(piece.text.slice(position, marker.at)))
      position = marker.at + marker.length
      if (marker.opens) {
        open.push({ span: marker.opens, items: [] })
      } else {
        const closed = open.pop()
        if (closed) add(build.mark(closed.span, closed.items))
      }
    }
    if (position < piece.text.length) add(build.text(piece.text.slice(position)))
  })
  return result
}

function eventsByPiece(spans: readonly MarkSpan[]): Map<number, MarkEvent[]> {
  const events: MarkEvent[] = spans.flatMap((span) => [{ ...span.open, opens: span }, span.close])
  events.sort((a, b) => a.piece - b.piece || a.at - b.at)
  return groupBy(events, ({ piece }) => piece)
}
