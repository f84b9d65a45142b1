import { MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'
import type { DayBlock, DayChip, DayPage } from './dayPage'
import { type Interval, type Lane, placeInLanes } from './lanes'
import { type DaySegment, daySegments } from './quietHours'

/** In points. */
const HOUR_HEIGHT = { normal: 44, min: 36, max: 160 }

export function clampHourHeight(height: number): number {
  'worklet'
  if (!Number.isFinite(height)) return HOUR_HEIGHT.normal
  return Math.min(HOUR_HEIGHT.max, Math.max(HOUR_HEIGHT.min, height))
}

/** Sizes that grow with the person's text size, in points at normal size. */
const sizes = {
  /** The minimum height of an event. */
  block: 20,
  /** The minimum height of an event with a second line. */
  twoLines: 38,
  line: 17,
  chip: 26,
  fold: 28,
  /** The width of the column with the hour labels. */
  gutter: 30,
}

export type DaySizes = typeof sizes

function sizesFor(textScale: number): DaySizes {
  const scaled = Object.entries(sizes).map(([name, points]) => [name, points * textScale])
  return Object.fromEntries(scaled) as DaySizes
}

/** An event or a task among the hours. It is at least as high as its text. */
export type PlacedThing = Interval &
  Lane &
  ({ kind: 'block'; block: DayBlock } | { kind: 'chip'; chip: DayChip })

export type PlacedSegment = DaySegment & {
  /** Measured from the top of the day. */
  y: number
  height: number
  /** How many hours are above this segment, not counting folded ones. */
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
      ...withMinLength(block, minutesOf(size.block)),
    })),
    ...chips.map((chip) => ({
      kind: 'chip' as const,
      chip,
      id: chip.task.id,
      ...withMinLength({ from: chip.minute, to: chip.minute }, minutesOf(size.chip)),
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

/** Short events are drawn longer than they last, but never beyond the end of the day. */
function withMinLength({ from, to }: { from: number; to: number }, minLength: number) {
  const length = Math.max(to - from, minLength)
  const start = Math.min(from, MINUTES_PER_DAY - length)
  return { from: start, to: start + length }
}

/** Folded hours are drawn as one row, so each of their minutes is in the middle of that row. */
export function yOfMinute({ segments, hourHeight }: DayLayout, minute: number): number {
  const segment = segments.find(({ from, to }) => from <= minute && minute < to)
  if (segment === undefined) return 0
  if (segment.kind === 'fold') return segment.y + segment.height / 2
  return segment.y + ((minute - segment.from) / 60) * hourHeight
}

type DrawnHoursAt = Pick<PlacedSegment, 'y' | 'height'>

export function drawnHoursOf({ segments }: DayLayout): DrawnHoursAt[] {
  return segments.filter(({ kind }) => kind === 'hours').map(({ y, height }) => ({ y, height }))
}

/** The number of unfolded hours above `y`, such as 2.5. */
export function hoursAbove(drawn: readonly DrawnHoursAt[], hourHeight: number, y: number): number {
  'worklet'
  let above = 0
  for (const run of drawn) above += Math.max(0, Math.min(y - run.y, run.height))
  return above / hourHeight
}
