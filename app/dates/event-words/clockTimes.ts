import { overlaps, type Run } from './textRuns'

/** A clock time as written. Without `half` it may be morning or afternoon, unless `twentyFour`. */
export type TimeAtom = {
  hour: number
  minute: number
  half: 'am' | 'pm' | null
  twentyFour: boolean
}

/** A clock time in a text, or a range of two. */
export type FoundTime = { run: Run; first: TimeAtom; second: TimeAtom | null }

const LEFT_EDGE = '(?<![\\p{L}\\p{N}:./-])'
const RIGHT_EDGE = '(?![\\p{L}\\p{N}:]|[./]\\d)'
const TIME = '(?:(noon|midnight)|(\\d{1,2})(?::([0-5]\\d))?(?:\\s*([ap]\\.?m\\.?))?)'
const RANGE = new RegExp(
  `${LEFT_EDGE}(?:(at|from|between)\\s+)?${TIME}\\s*(-|–|—|to|until|till|and)\\s*${TIME}${RIGHT_EDGE}`,
  'giu',
)
const SINGLE = new RegExp(`${LEFT_EDGE}(?:(at|around|from)\\s+)?${TIME}${RIGHT_EDGE}`, 'giu')

const COUNTED_THING =
  /^\s*(?:people|persons?|guests?|pax|ppl|kids|children|items?|hours?|hrs?|h|min(?:ute)?s?|days?|weeks?)\b/i

/**
 * The clock times of a text, outside the runs that mean something else already. A bare range
 * such as "2-4" could be anything, so it takes a text that is known to say when.
 */
export function scanTimes(text: string, taken: readonly Run[], bareRanges: boolean): FoundTime[] {
  const found: FoundTime[] = []
  for (const time of [...rangesIn(text, bareRanges), ...singlesIn(text)]) {
    const isFree = ![...taken, ...found.map(({ run }) => run)].some((run) =>
      overlaps(run, time.run),
    )
    if (isFree) found.push(time)
  }
  return found.sort((a, b) => a.run.start - b.run.start)
}

export function atomOf(
  hourText: string,
  minuteText: string | undefined,
  meridiem: string | undefined,
): TimeAtom | null {
  const hour = Number(hourText)
  const minute = Number(minuteText ?? 0)
  if (meridiem) {
    const half = /^a/i.test(meridiem) ? 'am' : 'pm'
    return hour >= 1 && hour <= 12 ? { hour, minute, half, twentyFour: false } : null
  }
  const twentyFour = hour === 0 || hour >= 13 || /^0\d/.test(hourText)
  return hour <= 23 ? { hour, minute, half: null, twentyFour } : null
}

function rangesIn(text: string, bareRanges: boolean): FoundTime[] {
  return [...text.matchAll(RANGE)].flatMap((match) => {
    const [words, lead, ...parts] = match
    const from = readTime(parts.slice(0, 4))
    const joiner = parts[4]
    const to = readTime(parts.slice(5))
    const isBare = !lead && !from.isClear && !to.isClear
    const isList = joiner?.toLowerCase() === 'and' && lead?.toLowerCase() !== 'between'
    if (!from.atom || !to.atom || isList || (isBare && !bareRanges)) return []
    if (/\bfor\s+$/i.test(text.slice(0, match.index))) return []
    const run = runOf(match.index, words)
    return COUNTED_THING.test(text.slice(run.end))
      ? []
      : [{ run, first: from.atom, second: to.atom }]
  })
}

function singlesIn(text: string): FoundTime[] {
  return [...text.matchAll(SINGLE)].flatMap((match) => {
    const [words, lead, ...parts] = match
    const { atom, isClear } = readTime(parts)
    const run = runOf(match.index, words)
    if (!atom) return []
    if (isClear) return [{ run, first: atom, second: null }]
    const isTime = lead !== undefined && lead.toLowerCase() !== 'from'
    return isTime && !COUNTED_THING.test(text.slice(run.end))
      ? [{ run, first: atom, second: null }]
      : []
  })
}

/** Reads the groups of TIME. Just a number may as well count something. */
function readTime([word, hour = '', minute, meridiem]: (string | undefined)[]) {
  if (!word) return { atom: atomOf(hour, minute, meridiem), isClear: Boolean(minute || meridiem) }
  const named = word.toLowerCase() === 'noon' ? 12 : 0
  const atom: TimeAtom = { hour: named, minute: 0, half: null, twentyFour: true }
  return { atom, isClear: true }
}

function runOf(start: number, words: string): Run {
  return { start, end: start + words.length }
}
