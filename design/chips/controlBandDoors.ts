import { grid } from '../grid'
import { chip, glyphDoorChipWidth, sortControlWidth } from './chipGeometry'
import { box, checkChipWidths, isWidth, placeChips, placeInRow } from './controlBandLayout'
import { controlBandSizes, minLaneWidth, pinnedMaxWidth } from './controlBandSizes'

/**
 * A door is a chip that opens a choice, such as the fendle to filter by. `maxWidth` is in points, at normal text size.
 * One door takes up at most `maxShare` of the screen's width, several together `pairShare`.
 */
const DOOR = { maxWidth: 140, maxShare: 0.45, pairShare: 0.6 }
/** The minimum width of the row of chips next to doors, at normal text size. */
const MIN_LANE_WIDTH = 96
const MAX_BAND_HEIGHT = 96
/** From this text size on, the band probably needs several lines. */
const LIKELY_STACKED_FONT_SCALE = 1.35

/** Measured widths are rounded, so a row that is too wide by less than this still fits. */
const FIT_TOLERANCE = 0.5

type DoorBand = {
  doorWidths: readonly number[]
  /** Which of the doors only show an icon. */
  glyphDoors?: readonly boolean[]
  chipWidths: readonly number[]
  sortLabelWidth: number
  fontScale?: number
  screenWidth?: number
}

/**
 * Places the doors, the other chips and the sort control on one line. If they don't fit, the other
 * chips get their own line, and if necessary the sort control does too.
 */
export function controlBandDoorLayout(band: DoorBand) {
  const { doorWidths, glyphDoors = [], chipWidths, sortLabelWidth } = band
  const { fontScale = 1, screenWidth = grid.screenWidth } = band
  checkDoorBand(band)

  const doors = placeInRow(
    doorWidths.map((width, index) => {
      const glyphDoorsBeside = doorWidths.filter((_, at) => at !== index && glyphDoors[at]).length
      const cap = controlBandDoorMaxWidth(
        fontScale,
        screenWidth,
        doorWidths.length,
        glyphDoorsBeside,
      )
      return Math.min(width, cap)
    }),
    controlBandSizes.laneOriginX,
  )
  const doorsEnd = doors.at(-1)?.right ?? controlBandSizes.laneOriginX

  const sortFullWidth = sortControlWidth(sortLabelWidth)
  const sortWidth = Math.min(sortFullWidth, pinnedMaxWidth(screenWidth))
  const sortRight = screenWidth - controlBandSizes.laneOriginX
  const sort = box(sortRight - sortWidth, sortRight)

  const row = { screenWidth, doorsEnd, sortWidth }
  const stacked = controlBandDoorRowStacks({ ...row, fontScale })
  const lane = stacked
    ? box(0, screenWidth)
    : box(doorsEnd + controlBandSizes.laneToPinnedGap, sort.left - controlBandSizes.laneToPinnedGap)
  return {
    doors,
    lane,
    sort,
    ...placeChips(chipWidths, { lane, from: stacked ? controlBandSizes.laneOriginX : lane.left }),
    sortLabelTruncated: sortWidth < sortFullWidth,
    stacked,
    sortOwnLine: stacked && !fitsBesideDoors(row),
  }
}

export function controlBandDoorMaxWidth(
  fontScale: number,
  screenWidth: number,
  doorCount = 1,
  glyphDoorsBeside = 0,
): number {
  const width = clampScreenWidth(screenWidth)
  const single = Math.min(DOOR.maxWidth * clampFontScale(fontScale), width * DOOR.maxShare)
  if (!(doorCount > 1)) return Math.floor(single)

  const besides = Number.isFinite(glyphDoorsBeside) ? Math.floor(glyphDoorsBeside) : 0
  const glyphDoors = Math.min(Math.max(besides, 0), doorCount - 1)
  const taken = chip.gap * (doorCount - 1) + glyphDoorChipWidth() * glyphDoors
  const share = (width * DOOR.pairShare - taken) / (doorCount - glyphDoors)
  return Math.floor(Math.min(single, share))
}

type DoorRow = { screenWidth: number; doorsEnd: number; sortWidth: number }

/** Whether the doors, the narrowest row of chips and the sort control are too wide for one line. */
function controlBandDoorRowStacks({ fontScale, ...row }: DoorRow & { fontScale: number }) {
  return !fitsBesideDoors(
    row,
    minLaneWidthBesideDoors(fontScale, row.screenWidth) + controlBandSizes.laneToPinnedGap,
  )
}

function fitsBesideDoors({ screenWidth, doorsEnd, sortWidth }: DoorRow, laneWidth = 0): boolean {
  const taken =
    doorsEnd +
    controlBandSizes.laneToPinnedGap +
    laneWidth +
    sortWidth +
    controlBandSizes.laneOriginX
  return taken <= clampScreenWidth(screenWidth) + FIT_TOLERANCE
}

export function minLaneWidthBesideDoors(fontScale: number, screenWidth: number): number {
  return Math.min(
    minLaneWidth(clampScreenWidth(screenWidth)),
    MIN_LANE_WIDTH * clampFontScale(fontScale),
  )
}

/** The minimum height of a band with one line. */
export function controlBandMinHeight(fontScale: number): number {
  const grown = Math.round(
    chip.height * clampFontScale(fontScale) + 2 * controlBandSizes.chipTopInset,
  )
  return Math.min(Math.max(grown, controlBandSizes.height), MAX_BAND_HEIGHT)
}

/** Guesses whether the band needs several lines, before anything has been measured. */
export function controlBandLikelyStacks(fontScale: number): boolean {
  return Number.isFinite(fontScale) && fontScale >= LIKELY_STACKED_FONT_SCALE
}

function checkDoorBand({ doorWidths, sortLabelWidth, chipWidths }: DoorBand): void {
  if (doorWidths.length === 0) throw new Error('a door row needs a door')
  for (const width of doorWidths) if (!isWidth(width)) throw new Error(`not a door width: ${width}`)
  if (!Number.isFinite(sortLabelWidth) || sortLabelWidth < 0)
    throw new Error(`not a label width: ${sortLabelWidth}`)
  checkChipWidths(chipWidths)
}

function clampFontScale(fontScale: number): number {
  return Number.isFinite(fontScale) && fontScale > 1 ? fontScale : 1
}

function clampScreenWidth(screenWidth: number): number {
  return isWidth(screenWidth) ? screenWidth : grid.screenWidth
}
