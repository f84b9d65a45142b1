type Stretch = {
  /** The text that holds the stretch: the new one for an insertion, the old one for a deletion. */
  text: string
  /** The rightmost place where the stretch can stand. */
  start: number
  length: number
  caretPlace: number | undefined
}

/**
 * Repeated characters let one change stand at several places. The caret decides, then the place
 * with the most ends at a line edge, then the rightmost.
 */
export function bestPlace({ text, start, length, caretPlace }: Stretch): number {
  let leftmost = start
  while (leftmost > 0 && text.charCodeAt(leftmost - 1) === text.charCodeAt(leftmost - 1 + length)) {
    leftmost--
  }
  if (leftmost === start) return start
  if (caretPlace !== undefined && caretPlace >= leftmost && caretPlace <= start) return caretPlace

  const score = (place: number) =>
    Number(isLineEdge(text, place)) + Number(isLineEdge(text, place + length))
  let best = start
  let bestScore = score(start)
  for (let place = start - 1; place >= leftmost && bestScore < 2; place--) {
    if (score(place) <= bestScore) continue
    best = place
    bestScore = score(place)
  }
  return best
}

function isLineEdge(text: string, offset: number): boolean {
  return (
    offset === 0 || offset === text.length || text[offset - 1] === '\n' || text[offset] === '\n'
  )
}
