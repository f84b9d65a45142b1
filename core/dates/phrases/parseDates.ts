import type { ParsedResult, ParsingReference } from 'chrono-node'
import { englishParser, MONTH, saysDay } from './englishParser'

export type DatePhrase = Pick<ParsedResult, 'index' | 'text' | 'start' | 'end'>

const FROM_DAYS = new RegExp(
  `\\bfrom(?=\\s+\\d{1,2}\\s*(?:-|–|to|until|till)\\s*\\d{1,2}\\s+${MONTH}\\b)`,
  'gi',
)
const LEADING_PART_OF_DAY = /^(?:morning|afternoon|evening|night)\s+/i

/** The date phrases of a text, without the parser's misreadings of everyday titles. */
export function parseDates(text: string, reference: ParsingReference): DatePhrase[] {
  return englishParser.parse(readable(text), reference).flatMap((phrase) => {
    const found = withoutPartOfDay(phrase, reference)
    return found.map(({ index, text: { length }, start, end }) => ({
      index,
      text: text.slice(index, index + length),
      start,
      end,
    }))
  })
}

/** The text as the parser takes it rightly, every word still in its place. */
function readable(text: string): string {
  return (
    text
      // The days of "from 5 to 7 May" aren't hours.
      .replace(FROM_DAYS, (from) => ' '.repeat(from.length))
      // The end of "noon-2pm" is no zone offset.
      .replace(/\bnoon(?=-\d)/gi, '12pm')
      // The parser's time grows with the square of a gap.
      .replace(/\s{40,}/g, (gap) => '|'.repeat(gap.length))
  )
}

/** In "movie night Friday", the parser sees a night and drops its day. */
function withoutPartOfDay(phrase: DatePhrase, reference: ParsingReference): DatePhrase[] {
  const skipped = saysDay(phrase.start) ? null : LEADING_PART_OF_DAY.exec(phrase.text)
  if (!skipped) return [phrase]
  const offset = skipped[0].length
  const later = englishParser.parse(phrase.text.slice(offset), reference)
  if (!later.some(({ start }) => saysDay(start))) return [phrase]
  return later.map(({ index, text, start, end }) => ({
    index: phrase.index + offset + index,
    text,
    start,
    end,
  }))
}
