import { compareTexts } from '../../values/compareTexts'
import {
  type CutText,
  endsLine,
  isLineEnd,
  isLineStart,
  jams,
  startsWithBreak,
} from '../changes/cutText'

type SideBySide = {
  first: string
  separator: string
  second: string
  /** Whether they would read as one, or words would leave the line they were typed into. */
  fuse: boolean
}

/**
 * How two different texts added at one spot of the base stand together. The order doesn't depend
 * on which of them arrived first, so every device ends up with the same note.
 */
export function sideBySide(base: CutText, spot: number, one: string, other: string): SideBySide {
  const onePlace = placeAround(base, spot, one)
  const otherPlace = placeAround(base, spot, other)
  const oneFirst = onePlace === otherPlace ? compareTexts(one, other) < 0 : onePlace < otherPlace
  const [first, second] = oneFirst ? [one, other] : [other, one]
  const separator = separatorBetween(base, spot, first, second)
  const bothSplitLine = onePlace === otherPlace && SPLITS_LINE.has(onePlace)
  return {
    first,
    separator,
    second,
    fuse: separator === '' && (jams(first, second) || bothSplitLine),
  }
}

/** From the lines above the spot's own line to those below it. */
const LINES_ABOVE = 0
const LINES_THEN_WORDS = 1
const WORDS = 2
const WORDS_THEN_LINES = 3
const LINES_BELOW = 4
const SPLITS_LINE = new Set([LINES_THEN_WORDS, WORDS_THEN_LINES])

function placeAround(base: CutText, spot: number, text: string): number {
  const atStart = isLineStart(base, spot)
  if (atStart && endsLine(text)) return LINES_ABOVE
  if (startsWithBreak(text)) return LINES_BELOW
  if (!/[\r\n]/.test(text)) return WORDS
  return atStart ? LINES_THEN_WORDS : WORDS_THEN_LINES
}

/** Two texts typed on one empty line become two lines; anywhere else nothing parts them. */
function separatorBetween(base: CutText, spot: number, first: string, second: string): string {
  const onEmptyLine = isLineStart(base, spot) && isLineEnd(base, spot)
  if (!onEmptyLine || endsLine(first) || startsWithBreak(second)) return ''
  return breakOf(base.tokens[spot]) ?? breakOf(base.tokens[spot - 1]) ?? '\n'
}

function breakOf(token: string | undefined): string | undefined {
  return token?.match(/[\r\n]+$/)?.[0]
}
