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
const RIGHT_EDGE = '(?![\\p{L}\\p{N}:])'
const TIME = '(\\d{1,2})(?::([0-5]\\d))?(?:\\s*([ap]\\.?m\\.?))?'
const RANGE = new RegExp(
  `${LEFT_EDGE}(?:(at|from|between)\\s+)?${TIME}\\s*(-|–|—|to|until|till|and)\\s*${TIME}${RIGHT_EDGE}`,
  'giu',
)
const NOON_OR_MIDNIGHT = new RegExp(`${LEFT_EDGE}(?:at\\s+)?(noon|midnight)${RIGHT_EDGE}`, 'giu')
const SINGLE = new RegExp(`${LEFT_EDGE}(?:(at|around|from)\\s+)?${TIME}${RIGHT_EDGE}`, 'giu')

const COUNTED_THING =
  /^\s*(?:people|persons?|guests?|pax|ppl|kids|children|items?|hours?|hrs?|h|min(?:ute)?s?|days?|weeks?)\b/i

/**
 * The clock times of a text, outside the runs that mean something else already. A bare range
 * such as "2-4" could be anything, so it takes a text that is known to say when.
 */
export function scanTimes(text: string, taken: readonly Run[], bareRanges: boolean): FoundTime[] {
  const found: FoundTime[] = []
  for (const time of [
    ...rangesIn(text, bareRanges),
    ...noonsAndMidnightsIn(text),
    ...singlesIn(text),
  ]) {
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
    const [words, lead, hour = '', minute, meridiem, joiner, endHour = '', endMinute, endMeridiem] =
      match
    const first = atomOf(hour, minute, meridiem)
    const second = atomOf(endHour, endMinute, endMeridiem)
    const isBare = !(lead || minute || meridiem || endMinute || endMeridiem)
    const isList = joiner?.toLowerCase() === 'and' && lead?.toLowerCase() !== 'between'
    if (!first || !second || isList || (isBare && !bareRanges)) return []
    if (/\bfor\s+$/i.test(text.slice(0, match.index))) return []
    const run = runOf(match.index, words)
    return COUNTED_THING.test(text.slice(run.end)) ? [] : [{ run, first, second }]
  })
}

function noonsAndMidnightsIn(text: string): FoundTime[] {
  return [...text.matchAll(NOON_OR_MIDNIGHT)].map((match) => {
    const hour = match[1]?.toLowerCase() === 'noon' ? 12 : 0
    const first: TimeAtom = { hour, minute: 0, half: null, twentyFour: true }
    return { run: runOf(match.index, match[0]), first, second: null }
  })
}

function singlesIn(text: string): FoundTime[] {
  return [...text.matchAll(SINGLE)].flatMap((match) => {
    const [words, lead, hour = '', minute, meridiem] = match
    const first = atomOf(hour, minute, meridiem)
    const run = runOf(match.index, words)
    if (!first) return []
    if (minute || meridiem) return [{ run, first, second: null }]
    const isTime = lead !== undefined && lead.toLowerCase() !== 'from'
    return isTime && !COUNTED_THING.test(text.slice(run.end)) ? [{ run, first, second: null }] : []
  })
}

function runOf(start: number, words: string): Run {
  return { start, end: start + words.length }
}
