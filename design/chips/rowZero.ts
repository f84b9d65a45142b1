import { grid } from '../grid'
import { filterChipWidth, SORT_CONTROL_MIN_WIDTH, sortControlWidth } from './chipGeometry'

/**
 * The control band above a list's first row: doors, a lane of chips, and the filter chip and sort
 * control pinned at its right end.
 */
export const rowZero = {
  height: 46,
  laneOriginX: grid.margin,
  controlRightEdge: grid.screenWidth - grid.margin,
  laneToPinnedGap: 13,
  filterToSortGap: 9,
  /** The chips fade out under the pinned controls. */
  fadeWidth: 16,
  /** The share of the screen that the pinned controls may take. */
  pinnedMaxShare: 0.5,
  separatorInset: grid.margin,
  chipTopInset: 9,
}

type LaneGeometry = {
  sortLeft: number
  filterLeft: number
  filterRight: number
  laneRightBoundary: number
  fadeStart: number
  sortLabelTruncated: boolean
}

/** Where the pinned controls stand and the lane ends, from the screen's left edge. */
export function laneGeometry(
  sortLabelWidth: number,
  filterLabelWidth: number,
  screenWidth = grid.screenWidth,
): LaneGeometry {
  const filterWidth = filterChipWidth(filterLabelWidth)
  const sortFullWidth = sortControlWidth(sortLabelWidth)
  const beforeSort = filterWidth + rowZero.filterToSortGap
  const room = pinnedMaxWidth(screenWidth) - beforeSort
  const sortLabelTruncated = sortFullWidth > room
  const sortWidth = sortLabelTruncated ? Math.max(SORT_CONTROL_MIN_WIDTH, room) : sortFullWidth

  const sortLeft = screenWidth - rowZero.laneOriginX - sortWidth
  const filterRight = sortLeft - rowZero.filterToSortGap
  const filterLeft = filterRight - filterWidth
  const laneRightBoundary = filterLeft - rowZero.laneToPinnedGap
  return {
    sortLeft,
    filterLeft,
    filterRight,
    laneRightBoundary,
    fadeStart: laneRightBoundary - rowZero.fadeWidth,
    sortLabelTruncated,
  }
}

export function pinnedMaxWidth(screenWidth = grid.screenWidth): number {
  return screenWidth * rowZero.pinnedMaxShare
}

/** The lane that remains when the pinned controls take their largest share. */
export function minLaneWidth(screenWidth = grid.screenWidth): number {
  return screenWidth - pinnedMaxWidth(screenWidth) - rowZero.laneToPinnedGap - rowZero.laneOriginX
}
