import type { ParsedComponents, ParsedResult, ParsingReference } from 'chrono-node'
// Slow to load. What runs when the app starts must reach this file through `import()`.
import { parse } from 'chrono-node/en'

export type DatePhrase = Pick<ParsedResult, 'index' | 'text' | 'start' | 'end'>

const MONTH =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)'
const FROM_DAYS = new RegExp(
  `\\bfrom(?=\\s+\\d{1,2}\\s*(?:-|–|to|until|till)\\s*\\d{1,2}\\s+${MONTH}\\b)`,
  'gi',
)
const LEADING_PART_OF_DAY = /^(?:morning|afternoon|evening|night)\s+/i

/**
 * The date phrases that the parser finds, without two misreadings of everyday titles: it takes
 * the days of "from 5 to 7 May" for hours, and drops the day of "movie night Friday".
 */
export function parseDates(text: string, reference: ParsingReference): DatePhrase[] {
  const readable = text.replace(FROM_DAYS, (from) => ' '.repeat(from.length))
  return parse(readable, reference).flatMap((phrase): DatePhrase[] => {
    const skipped = saysDay(phrase.start) ? null : LEADING_PART_OF_DAY.exec(phrase.text)
    if (!skipped) return [phrase]
    const offset = skipped[0].length
    const later = parse(phrase.text.slice(offset), reference)
    if (!later.some(({ start }) => saysDay(start))) return [phrase]
    return later.map(({ index, text, start, end }) => ({
      index: phrase.index + offset + index,
      text,
      start,
      end,
    }))
  })
}

export function saysDay(part: ParsedComponents): boolean {
  return (['day', 'month', 'year', 'weekday'] as const).some((field) => part.isCertain(field))
}
