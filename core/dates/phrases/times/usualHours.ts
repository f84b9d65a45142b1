import { MINUTES_PER_DAY } from '../../dayMinutes'
import type { ClockPhrase } from './clockPhrase'

export type PartOfDay = 'morning' | 'afternoon' | 'evening' | 'night'

const HALF_DAY = 720

/** Without am or pm, a time lies in the twelve hours that begin here. */
export const USUAL_START = 8 * 60

const HOUR_BY_PART: Record<PartOfDay, number> = {
  morning: 0,
  afternoon: 12,
  evening: 12,
  night: 17,
}

// The hour instead of the usual one, for what people do early or late.
const HOUR_BY_WORDS: [hour: number, words: string][] = [
  [HOUR_BY_PART.night, 'night|tonight|tonite'],
  [HOUR_BY_PART.evening, 'afternoon|evening|after work|after school'],
  [12, 'dinner|supper|drinks|party|movie|film|cinema|show|concert|gig|pub'],
  [HOUR_BY_PART.morning, 'morning'],
  [5, 'breakfast|flight|fly|train|airport|ferry|alarm|wake|dawn|sunrise'],
  [7, 'brunch|coffee|run|gym|workout|yoga|standup|school|work'],
]
const CUE = new RegExp(
  `\\b(?:${HOUR_BY_WORDS.map(([, words]) => `(${words})`).join('|')})\\b`,
  'gi',
)
const CUE_DISTANCE = 80

/** The start and the end, if there is one. They count on past midnight. */
export type Minutes = [start: number, end: number | null]

/** The minutes of a time or range that begins in the twelve hours from `earliest` on. */
export function minutesOf({ first, second }: ClockPhrase, earliest: number): Minutes {
  const start = startOf({ first, second }, earliest)
  if (!second) return [start, null]
  return [
    start,
    start + minutesUntil(second.minute, start, second.isExact ? MINUTES_PER_DAY : HALF_DAY),
  ]
}

function startOf(
  { first, second }: Pick<ClockPhrase, 'first' | 'second'>,
  earliest: number,
): number {
  if (first.isExact) return first.minute
  // "11-1pm" begins in the morning, "2-4pm" doesn't.
  if (second?.isExact) {
    const isAfternoon = minutesUntil(second.minute, first.minute, MINUTES_PER_DAY) > HALF_DAY
    return first.minute + (isAfternoon ? HALF_DAY : 0)
  }
  return earliest + ((first.minute - earliest + 2 * MINUTES_PER_DAY) % HALF_DAY)
}

/** From `start` to the next time that a clock with `cycle` minutes shows `end`. */
function minutesUntil(end: number, start: number, cycle: number): number {
  return (end - start + 2 * MINUTES_PER_DAY) % cycle || cycle
}

export function earliestByPart(part: PartOfDay): number {
  return HOUR_BY_PART[part] * 60
}

/** What the nearest telling word of the line says about the times from `start` to `end`. */
export function earliestByWords(text: string, start: number, end: number): number | null {
  const before = /.*$/.exec(text.slice(Math.max(0, start - CUE_DISTANCE), start))?.[0] ?? ''
  const after = /^.*/.exec(text.slice(end, end + CUE_DISTANCE))?.[0] ?? ''
  let nearest = Number.POSITIVE_INFINITY
  let hour: number | null = null
  for (const match of `${before}${text.slice(start, end)}${after}`.matchAll(CUE)) {
    const cueStart = start - before.length + match.index
    const distance = Math.max(start - cueStart - match[0].length, cueStart - end, 0)
    if (distance >= nearest) continue
    nearest = distance
    hour = HOUR_BY_WORDS[match.slice(1).findIndex((word) => word !== undefined)]?.[0] ?? null
  }
  return hour === null ? null : hour * 60
}
