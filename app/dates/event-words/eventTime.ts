import type { DateHighlight, HighlightWall } from '@fendles/core/dates/phrases/dateHighlights'
import { type FoundTime, scanTimes, type TimeAtom } from './clockTimes'
import { lastsDays } from './phraseSpan'
import { overlaps, type Run } from './textRuns'

const RELATIVE = /^(?:in|within|after)\s|\bfrom\s+now\b/i
const PART_OF_DAY = /\b(?:morning|afternoon|evening|night|tonight)\b/i
const PART_HOURS: Record<string, number> = {
  morning: 9,
  afternoon: 15,
  evening: 18,
  night: 20,
  tonight: 20,
}

/** The clock time that a line names, outside the runs that mean something else. */
export function findEventTime(
  text: string,
  phrases: readonly DateHighlight[],
  duration: Run | null,
): FoundTime | null {
  const timed = phrases.filter(({ hasTime }) => hasTime)
  const relative = timed.find((phrase) => RELATIVE.test(phrase.text))
  if (relative) return timeOfPhrase(relative)
  const dates = phrases.filter(({ hasTime }) => !hasTime)
  // The "3-5" of "3-5 May at 9" are days.
  const bareRanges =
    phrases.some(({ hasDay }) => hasDay) &&
    !phrases.some((phrase) => phrase.hasDay && lastsDays(phrase))
  const [written] = scanTimes(text, duration ? [...dates, duration] : dates, bareRanges)
  if (written?.second) return written
  const phrase = timed.find(
    (phrase) => !written || (phrase.endWall && overlaps(phrase, written.run)),
  )
  return phrase ? timeOfPhrase(phrase) : (written ?? null)
}

/** When the morning, evening and so on of a line begins. */
export function findPartOfDay(text: string): FoundTime | null {
  const match = PART_OF_DAY.exec(text)
  const hour = match && PART_HOURS[match[0].toLowerCase()]
  if (!match || hour === undefined || hour === null) return null
  const run = { start: match.index, end: match.index + match[0].length }
  return { run, first: { hour, minute: 0, half: null, twentyFour: true }, second: null }
}

function timeOfPhrase(phrase: DateHighlight): FoundTime {
  const { start, end, startWall, endWall, meridiemCertain, endMeridiemCertain } = phrase
  const hasSecond = endWall && !lastsDays(phrase)
  return {
    run: { start, end },
    first: atomOfWall(startWall, meridiemCertain),
    second: hasSecond ? atomOfWall(endWall, endMeridiemCertain) : null,
  }
}

function atomOfWall({ hour, minute }: HighlightWall, meridiemCertain = false): TimeAtom {
  const twentyFour = meridiemCertain || hour === 0 || hour > 12
  return { hour, minute, half: null, twentyFour }
}
