import { UNTIL } from './datePatterns'
import type { PhraseRange } from './phraseRanges'

const UNTIL_AT_END = new RegExp(`(?<!\\w)${UNTIL}\\s$`, 'i')

/** The range of "until Friday" for that of "Friday". Null if the phrase isn't an end. */
export function withUntil(text: string, { start, end }: PhraseRange): PhraseRange | null {
  const [until] = UNTIL_AT_END.exec(text.slice(Math.max(0, start - 7), start)) ?? []
  return until === undefined ? null : { start: start - until.length, end }
}
