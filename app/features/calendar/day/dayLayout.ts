import { MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import type { DayBlock, DayChip, DayPage } from './dayPage'
import { type Lane, placeInLanes, type Stretch } from './lanes'
import { type DaySegment, daySegments } from './quietHours'

/** Points that an hour takes. */
const HOUR = { normal: 44, least: 36, greatest: 160 }

export function clampHourHeight(height: number): number {
  'worklet'
  if (!Number.isFinite(height)) return HOUR.normal
  return Math.min(HOUR.greatest, Math.max(HOUR.least, height))
}

/** What grows with the person's text, in points at its normal size. */
const sizes = {
  /** The least that an event takes. */
  block: 20,
  /** What an event needs for a second line. */
  twoLines: 38,
  line: 17,
  chip: 26,
  fold: 28,
  /** The hours stand before the day. */
  gutter: 30,
}

export type DaySizes = typeof sizes

function sizesFor(textScale: number): DaySizes {
  const scaled = Object.entries(sizes).map(([name, points]) => [name, points * textScale])
  return Object.fromEntries(scaled) as DaySizes
}

/** An event or a task on the hour grid, at least as long as its words need. */
export type PlacedThing = Stretch &
  Lane &
  ({ kind: 'block'; block: DayBlock } | { kind: 'chip'; chip: DayChip })

export type PlacedSegment = DaySegment & {
  /** From the top of the day. */
  y: number
  height: number
  /** How many hours are drawn above it. */
  hoursAbove: number
  things: PlacedThing[]
}

export type DayLayout = {
  hourHeight: number
  height: number
  segments: PlacedSegment[]
  sizes: DaySizes
}

type Options = { hourHeight: number; textScale: number; opened: readonly string[] }

export function layoutDay(
  { blocks, chips }: Pick<DayPage, 'blocks' | 'chips'>,
  { hourHeight, textScale, opened }: Options,
): DayLayout {
  const size = sizesFor(textScale)
  const minutesOf = (points: number) => (points / hourHeight) * 60
  const things = placeInLanes([
    ...blocks.map((block) => ({
      kind: 'block' as const,
      block,
      id: block.event.id,
      ...drawnStretch(block, minutesOf(size.block)),
    })),
    ...chips.map((chip) => ({
      kind: 'chip' as const,
      chip,
      id: chip.task.id,
      ...drawnStretch({ from: chip.minute, to: chip.minute }, minutesOf(size.chip)),
    })),
  ])

  let y = 0
  let hoursAbove = 0
  const segments = daySegments(things, opened).map((segment) => {
    const hours = segment.kind === 'hours' ? (segment.to - segment.from) / 60 : 0
    const height = segment.kind === 'hours' ? hours * hourHeight : size.fold
    const within = things.filter(({ from }) => segment.from <= from && from < segment.to)
    const placed = { ...segment, y, height, hoursAbove, things: within }
    y += height
    hoursAbove += hours
    return placed
  })
  return { hourHeight, height: y, segments, sizes: size }
}

/** Something short is drawn longer than it lasts, but never beyond the day. */
function drawnStretch({ from, to }: { from: number; to: number }, minLength: number) {
  const length = Math.max(to - from, minLength)
  const start = Math.min(from, MINUTES_PER_DAY - length)
  return { from: start, to: start + length }
}

/** Where a minute is, from the top of the day. One that is folded away is in the middle of its fold. */
export function yOfMinute({ segments, hourHeight }: DayLayout, minute: number): number {
  const segment = segments.find(({ from, to }) => from <= minute && minute < to)
  if (segment === undefined) return 0
  if (segment.kind === 'fold') return segment.y + segment.height / 2
  return segment.y + ((minute - segment.from) / 60) * hourHeight
}

/** The drawn hours as the fingers that change them need to know them. */
type DrawnHoursAt = Pick<PlacedSegment, 'y' | 'height'>

export function drawnHoursOf({ segments }: DayLayout): DrawnHoursAt[] {
  return segments.filter(({ kind }) => kind === 'hours').map(({ y, height }) => ({ y, height }))
}

/**
 * How many hours are drawn above a line, which may lie outside the day. By so many times an hour's
 * growth does the line move down.
 */
export function hoursAbove(drawn: readonly DrawnHoursAt[], hourHeight: number, y: number): number {
  'worklet'
  let above = 0
  for (const run of drawn) above += Math.max(0, Math.min(y - run.y, run.height))
  return above / hourHeight
}
