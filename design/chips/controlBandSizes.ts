import { grid } from '../grid'
import { filterChipWidth, MIN_SORT_CONTROL_WIDTH, sortControlWidth } from './chipGeometry'

/**
 * The dimensions of a control band, the bar above a list: chips that scroll sideways, and filter and sort controls
 * pinned to the right.
 */
export const controlBandSizes = {
  height: 46,
  laneOriginX: grid.margin,
  controlRightEdge: grid.screenWidth - grid.margin,
  laneToPinnedGap: 13,
  filterToSortGap: 9,
  /** The width over which chips fade out before the controls on the right. */
  fadeWidth: 16,
  /** The maximum share of the screen's width for the controls on the right. */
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

/** All positions are measured from the left edge of the screen. */
export function laneGeometry(
  sortLabelWidth: number,
  filterLabelWidth: number,
  screenWidth = grid.screenWidth,
): LaneGeometry {
  const filterWidth = filterChipWidth(filterLabelWidth)
  const sortFullWidth = sortControlWidth(sortLabelWidth)
  const beforeSort = filterWidth + controlBandSizes.filterToSortGap
  const room = pinnedMaxWidth(screenWidth) - beforeSort
  const sortLabelTruncated = sortFullWidth > room
  const sortWidth = sortLabelTruncated ? Math.max(MIN_SORT_CONTROL_WIDTH, room) : sortFullWidth

  const sortLeft = screenWidth - controlBandSizes.laneOriginX - sortWidth
  const filterRight = sortLeft - controlBandSizes.filterToSortGap
  const filterLeft = filterRight - filterWidth
  const laneRightBoundary = filterLeft - controlBandSizes.laneToPinnedGap
  return {
    sortLeft,
    filterLeft,
    filterRight,
    laneRightBoundary,
    fadeStart: laneRightBoundary - controlBandSizes.fadeWidth,
    sortLabelTruncated,
  }
}

export function pinnedMaxWidth(screenWidth = grid.screenWidth): number {
  return screenWidth * controlBandSizes.pinnedMaxShare
}

export function minLaneWidth(screenWidth = grid.screenWidth): number {
  return (
    screenWidth -
    pinnedMaxWidth(screenWidth) -
    controlBandSizes.laneToPinnedGap -
    controlBandSizes.laneOriginX
  )
}
