import { grid } from '../grid'

export const ROW_HEIGHTS = { single: 46, twoLine60: 60 }
export const SEPARATOR_INSET = grid.margin

/** The square before a title, for an icon or a control. */
export const LEADING_SLOT = { x: grid.margin, size: 16 }
const LEADING_SLOT_GAP = 12
export const TITLE_X = {
  noSlot: grid.margin,
  withSlot: LEADING_SLOT.x + LEADING_SLOT.size + LEADING_SLOT_GAP,
}

export const TITLE_META_GAP = 12
export const MIN_TITLE_WIDTH = 100
export const MAX_META_WIDTH = 168

export const FENDLE_SQUARE = { size: 8, radius: 2, rightInset: grid.margin, metaGap: 10 }
export const CHEVRON = { size: 12, rightInset: grid.margin, widthWithGap: 20 }

export const TWO_LINE_60 = {
  titleTop: 8,
  titleLineHeight: 20,
  detailTop: 32,
  detailLineHeight: 16,
  trailingCenterY: 30,
}
export const SECOND_LINE_GAP =
  TWO_LINE_60.detailTop - TWO_LINE_60.titleTop - TWO_LINE_60.titleLineHeight

export function titleX(hasLeadingSlot: boolean): number {
  return hasLeadingSlot ? TITLE_X.withSlot : TITLE_X.noSlot
}
