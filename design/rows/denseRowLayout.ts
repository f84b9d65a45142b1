import { grid } from '../grid'

export const ROW_HEIGHTS = { single: 46, twoLine60: 60, twoLine62: 62 }
export const REFERENCE_ROW_WIDTH = grid.screenWidth
export const SEPARATOR_INSET = grid.margin

/** The square before a title, for a glyph or a control. */
export const LEADING_SLOT = { x: grid.margin, size: 16 }
const LEADING_SLOT_GAP = 12
export const TITLE_X = {
  noSlot: grid.margin,
  withSlot: LEADING_SLOT.x + LEADING_SLOT.size + LEADING_SLOT_GAP,
}

export const TITLE_META_GAP = 12
export const TITLE_MIN_WIDTH = 100
export const META_MAX_WIDTH = 168

export const FENDLE_SQUARE = { size: 8, radius: 2, rightInset: grid.margin, metaGap: 10 }
export const CHEVRON = { size: 12, rightInset: grid.margin, metaDisplacement: 20 }

/** A title line above a detail line. */
export const TWO_LINE_60 = {
  titleTop: 8,
  titleLineHeight: 20,
  detailTop: 32,
  detailLineHeight: 16,
  trailingCenterY: 30,
}
export const SECOND_LINE_GAP =
  TWO_LINE_60.detailTop - TWO_LINE_60.titleTop - TWO_LINE_60.titleLineHeight
export const SECOND_LINE_EXTRA_HEIGHT = TWO_LINE_60.detailLineHeight + SECOND_LINE_GAP

/** A title of two lines. */
export const TWO_LINE_62 = { titleLines: 2, titleBlockTop: 11 }

/** What ends a row: nothing, a fendle's colour square or a chevron. */
export type RowTrailing = { fendleSquare?: boolean; chevron?: boolean }

export function titleX(hasLeadingSlot: boolean): number {
  return hasLeadingSlot ? TITLE_X.withSlot : TITLE_X.noSlot
}

/** From the row's right edge to the right edge of its meta text. */
export function metaRightInset({ fendleSquare, chevron }: RowTrailing = {}): number {
  if (fendleSquare && chevron) throw new Error('Dense row: fendle square + chevron never co-occur')
  if (fendleSquare) return FENDLE_SQUARE.rightInset + FENDLE_SQUARE.size + FENDLE_SQUARE.metaGap
  return chevron ? CHEVRON.rightInset + CHEVRON.metaDisplacement : grid.margin
}

export function metaRightEdge(trailing: RowTrailing = {}, rowWidth = REFERENCE_ROW_WIDTH): number {
  return rowWidth - metaRightInset(trailing)
}

export type RowColumns = {
  titleX: number
  metaRightEdge: number
  metaMaxWidth: number
  titleMaxWidth: number
}

/** The columns of one row. In a narrow row the meta text gives way to the title. */
export function resolveRowColumns(row: {
  hasLeadingSlot: boolean
  desiredMetaWidth: number
  trailing?: RowTrailing
  rowWidth?: number
}): RowColumns {
  const left = titleX(row.hasLeadingSlot)
  const right = metaRightEdge(row.trailing, row.rowWidth)
  const shared = right - TITLE_META_GAP - left
  const desired = Math.min(Math.max(row.desiredMetaWidth, 0), META_MAX_WIDTH)
  const metaMaxWidth = Math.min(desired, Math.max(shared - TITLE_MIN_WIDTH, 0))
  const titleMaxWidth = Math.max(shared - metaMaxWidth, TITLE_MIN_WIDTH)
  return { titleX: left, metaRightEdge: right, metaMaxWidth, titleMaxWidth }
}

/** What a row shows before its title. */
export type LeadingEntry = { kind: 'control' } | { kind: 'glyph'; key: string } | null

/** Whether a list's rows make room for a leading slot: one that says the same on every row doesn't. */
export function leadingSlotExists(entries: readonly LeadingEntry[]): boolean {
  if (entries.some((entry) => entry?.kind === 'control')) return true
  const glyphs = new Set(entries.map((entry) => (entry?.kind === 'glyph' ? entry.key : null)))
  return glyphs.size > 1
}
