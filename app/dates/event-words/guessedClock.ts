import { MINUTES_PER_DAY } from '../whenSpan'
import type { FoundTime, TimeAtom } from './clockTimes'

export const NOON = 720
const HALF_DAY = 720

/** What a line tells about times that may be morning or afternoon. */
export type ClockCues = {
  saysMorning: boolean
  saysNight: boolean
  /** It names something that people do in the morning, or in the evening. */
  morningWord: boolean
  eveningWord: boolean
}

export type GuessContext = ClockCues & {
  /** Whether the day read is today, which is at `nowMinute` now. */
  today: boolean
  nowMinute: number
}

export function clockCuesOf(text: string): ClockCues {
  return {
    saysMorning: /\bmorning\b/i.test(text),
    saysNight: /\b(?:to)?night\b/i.test(text),
    morningWord:
      /\b(?:breakfast|brunch|morning|coffee|run|gym|workout|yoga|standup|school|work)\b/i.test(
        text,
      ),
    eveningWord:
      /\b(?:dinner|supper|drinks|party|movie|show|concert|tonight|evening|night)\b/i.test(text),
  }
}

/** The minute of the day at which a time begins. */
export function startMinuteOf({ first, second }: FoundTime, context: GuessContext): number {
  const written = writtenMinute(first)
  if (written !== null) return written
  const morning = earlyMinute(first)
  const end = second && writtenMinute(second)
  if (end !== null) {
    const isAfternoon = minutesUntil(end, morning + HALF_DAY) < minutesUntil(end, morning)
    return isAfternoon ? morning + HALF_DAY : morning
  }
  if (first.hour === 12) return context.saysNight ? morning : guessedStart(first, context)
  if (context.saysMorning) return morning
  if (context.eveningWord) return morning + HALF_DAY
  const passesNoon = second !== null && earlyMinute(second) < morning
  return passesNoon ? morning : guessedStart(first, context)
}

/** An end that may be morning or afternoon is the first of the two. */
export function rangeLength(startMinute: number, second: TimeAtom): number {
  const end = writtenMinute(second)
  return end === null
    ? minutesUntil(earlyMinute(second), startMinute, HALF_DAY)
    : minutesUntil(end, startMinute)
}

/** People plan for the hours that are left of today, and for the evenings of other days. */
export function guessedStart(
  { hour, minute }: Pick<TimeAtom, 'hour' | 'minute'>,
  { today, nowMinute, morningWord }: Pick<GuessContext, 'today' | 'nowMinute' | 'morningWord'>,
): number {
  if (hour === 12) return NOON + minute
  const morning = hour * 60 + minute
  if (hour <= 6) return morning + HALF_DAY
  const isMorning = today ? morning > nowMinute : morningWord
  return isMorning ? morning : morning + HALF_DAY
}

function writtenMinute(atom: TimeAtom): number | null {
  if (atom.twentyFour) return atom.hour * 60 + atom.minute
  return atom.half && earlyMinute(atom) + (atom.half === 'pm' ? HALF_DAY : 0)
}

function earlyMinute({ hour, minute }: TimeAtom): number {
  return (hour % 12) * 60 + minute
}

/** From `start` to the next time that a clock with `cycle` minutes shows `end`. */
function minutesUntil(end: number, start: number, cycle = MINUTES_PER_DAY): number {
  return (end - start + 2 * cycle) % cycle || cycle
}
