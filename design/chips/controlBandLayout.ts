import { grid } from '../grid'
import { chip } from './chipGeometry'
import { controlBandSizes, laneGeometry } from './controlBandSizes'

/** Measured from the left edge of the screen. */
type Box = { left: number; right: number; width: number }

export function box(left: number, right: number): Box {
  return { left, right, width: right - left }
}

export function boxesOverlap(a: Box, b: Box): boolean {
  return a.left < b.right && b.left < a.right
}

type Band = {
  chipWidths: readonly number[]
  sortLabelWidth: number
  filterLabelWidth: number
  screenWidth?: number
}

/** Places the chips on the left, and the filter and sort controls on the right. */
export function controlBandLayout(band: Band) {
  const { chipWidths, sortLabelWidth, filterLabelWidth, screenWidth = grid.screenWidth } = band
  checkChipWidths(chipWidths)
  const pinned = laneGeometry(sortLabelWidth, filterLabelWidth, screenWidth)
  const lane = box(0, pinned.laneRightBoundary)
  const filter = box(pinned.filterLeft, pinned.filterRight)
  const sort = box(pinned.sortLeft, screenWidth - controlBandSizes.laneOriginX)
  return {
    lane,
    filter,
    sort,
    pinned: box(filter.left, sort.right),
    ...placeChips(chipWidths, { lane, from: controlBandSizes.laneOriginX }),
    sortLabelTruncated: pinned.sortLabelTruncated,
  }
}

export function placeChips(chipWidths: readonly number[], at: { lane: Box; from: number }) {
  const { lane } = at
  const fade = box(lane.right - controlBandSizes.fadeWidth, lane.right)
  const chips = placeInRow(chipWidths, at.from)
  return {
    fade,
    chips,
    visibleChips: chips
      .map(({ left, right }) => box(Math.max(left, lane.left), Math.min(right, lane.right)))
      .filter(({ width }) => width > 0),
    legibleChips: chips.filter(({ left, right }) => left >= lane.left && right <= fade.left),
  }
}

export function placeInRow(widths: readonly number[], from: number): Box[] {
  let left = from
  return widths.map((width) => {
    const next = box(left, left + width)
    left = next.right + chip.gap
    return next
  })
}

export function checkChipWidths(widths: readonly number[]): void {
  for (const width of widths) if (!isWidth(width)) throw new Error(`not a chip width: ${width}`)
}

export function isWidth(width: number): boolean {
  return Number.isFinite(width) && width > 0
}

export function laneContentWidth(chipWidths: readonly number[]): number {
  const chipsEnd =
    placeInRow(chipWidths, controlBandSizes.laneOriginX).at(-1)?.right ??
    controlBandSizes.laneOriginX
  return chipsEnd + controlBandSizes.fadeWidth
}
