import { grid } from '../grid'

export const ROW_HEIGHTS = { single: 46, twoLine60: 60 }
export const SEPARATOR_INSET = grid.margin

/** The square before a title, for an icon or a control. */
export const LEADING_SLOT = { size: 16, gap: 12 }
export const TITLE_X = {
  noSlot: grid.margin,
  withSlot: grid.margin + LEADING_SLOT.size + LEADING_SLOT.gap,
}

export const TITLE_META_GAP = 12
export const MIN_TITLE_WIDTH = 100
export const MAX_META_WIDTH = 168

export const FENDLE_SQUARE = { size: 8, radius: 2, metaGap: 10 }
export const CHEVRON = { size: 12, gap: 8 }
