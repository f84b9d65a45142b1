/** What a list can be sorted, grouped and laid out by. */
export type SortView = {
  options: readonly unknown[]
  groupOptions: readonly unknown[]
  layouts?: readonly unknown[]
}

export const SORT_OPTION_ROW_MIN_HEIGHT = 46
/** From this text size on, an option's label may take two lines. */
export const SORT_TWO_LINE_SCALE = 1.5
/** A section with fewer choices than this isn't shown. */
export const SORT_SECTION_MIN_CHOICES = 2
export const SORT_GROUP_LABEL_HEIGHT = 30
export const SORT_LAYOUT_BAND_MIN_HEIGHT = 60
export const SORT_LAYOUT_INSET = 12
/** From this text size on, the note under the options needs a line of its own. */
export const SORT_NOTE_SCALE = 1.3

const LABEL_LINE_HEIGHT = 20
const NOTE_LINE_HEIGHT = 14

/** The height of an option's row at a text size. */
export function sortRowHeight(fontScale = 1): number {
  const scale = enlargement(fontScale)
  const lines = scale >= SORT_TWO_LINE_SCALE ? 2 : 1
  return Math.max(SORT_OPTION_ROW_MIN_HEIGHT, Math.ceil(LABEL_LINE_HEIGHT * scale) * lines + 16)
}

export function sortSheetContentHeight(view: SortView, fontScale = 1, withNote = false): number {
  if (view.options.length === 0)
    throw new Error('sortSheetContentHeight: a sort sheet needs at least one option row')
  const row = sortRowHeight(fontScale)
  const { length: groups } = view.groupOptions
  const groupSection = isOffered(groups) ? SORT_GROUP_LABEL_HEIGHT + groups * row : 0
  const layoutBand = isOffered(view.layouts?.length ?? 0) ? layoutBandHeight(fontScale) : 0
  const hasNoteLine = withNote && Number.isFinite(fontScale) && fontScale >= SORT_NOTE_SCALE
  const noteLine = hasNoteLine ? Math.ceil(NOTE_LINE_HEIGHT * fontScale) + 16 : 0
  return layoutBand + view.options.length * row + groupSection + noteLine
}

function isOffered(choices: number): boolean {
  return choices >= SORT_SECTION_MIN_CHOICES
}

function layoutBandHeight(fontScale: number): number {
  const control = Math.ceil(LABEL_LINE_HEIGHT * enlargement(fontScale)) + 8
  return Math.max(SORT_LAYOUT_BAND_MIN_HEIGHT, control + 2 * SORT_LAYOUT_INSET)
}

/** Sheets never shrink below their height at the normal text size. */
function enlargement(fontScale: number): number {
  return Number.isFinite(fontScale) && fontScale > 1 ? fontScale : 1
}
