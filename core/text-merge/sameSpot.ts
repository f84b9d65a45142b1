import { compareTexts } from '../dates/compareTexts'
import { type CutText, endsLine, isLineEnd, isLineStart, startsWithBreak } from './cutText'

/**
 * Which of two different texts added at one spot comes first. The answer doesn't depend on which
 * of them arrived first, so every device ends up with the same note.
 */
export function goesFirst(base: CutText, spot: number, text: string, other: string): boolean {
  const order = placeAround(base, spot, text) - placeAround(base, spot, other)
  return order === 0 ? compareTexts(text, other) < 0 : order < 0
}

/** Whole lines stay before or after the line; words typed into it stay with it. */
function placeAround(base: CutText, spot: number, text: string): number {
  if (isLineStart(base, spot) && endsLine(text)) return 0
  return startsWithBreak(text) ? 2 : 1
}

/** Two texts typed on one empty line become two lines; anywhere else nothing parts them. */
export function separatorBetween(
  base: CutText,
  spot: number,
  first: string,
  second: string,
): string {
  const onEmptyLine = isLineStart(base, spot) && isLineEnd(base, spot)
  if (!onEmptyLine || endsLine(first) || startsWithBreak(second)) return ''
  return breakOf(base.tokens[spot]) ?? breakOf(base.tokens[spot - 1]) ?? '\n'
}

function breakOf(token: string | undefined): string | undefined {
  return token?.match(/[\r\n]+$/)?.[0]
}
