import { families } from '../type/typography'

export const chip = {
  height: 28,
  radius: 999,
  paddingX: 11,
  gap: 9,
  borderWidth: 1,
  /** The dot on an inactive kind chip. */
  dotSize: 6,
  dotGap: 6,
  caretSize: 11,
  caretGap: 5,
  clearSize: 11,
  clearGap: 6,
  slidersSize: 12,
  slidersGap: 5,
  counterGap: 5,
  sortGlyphSize: 12,
  sortGlyphGap: 5,
  typeIconSize: 12,
  typeIconGap: 5,
}

export const chipLabelStyle = { fontFamily: families.sansSemiBold, fontSize: 12, letterSpacing: 0 }

/** The "+3" on a chip whose fendle includes nested fendles. */
export const rollUpCounterStyle = {
  fontFamily: families.sansSemiBold,
  fontSize: 11,
  letterSpacing: 0,
}

const ends = 2 * chip.paddingX
const clear = chip.clearGap + chip.clearSize
const caret = chip.caretGap + chip.caretSize
const typeIcon = chip.typeIconSize + chip.typeIconGap
const sortGlyph = chip.sortGlyphGap + chip.sortGlyphSize

/** The sort control is always wide enough for its arrows. */
export const MIN_SORT_CONTROL_WIDTH = sortGlyph

export function filterChipWidth(labelWidth: number): number {
  return ends + chip.slidersSize + chip.slidersGap + measured(labelWidth)
}

export function sortControlWidth(labelWidth: number): number {
  return measured(labelWidth) + sortGlyph
}

export function kindChipWidth(labelWidth: number, active: boolean, showsClear = false): number {
  const label = ends + measured(labelWidth)
  if (!active) return label + chip.dotSize + chip.dotGap
  return label + (showsClear ? clear : 0)
}

export function stateChipWidth(
  labelWidth: number,
  showsClear = false,
  hasTypeIcon = false,
): number {
  const label = ends + measured(labelWidth)
  return label + (hasTypeIcon ? typeIcon : 0) + (showsClear ? clear : 0)
}

export function scopeChipInactiveWidth(labelWidth: number): number {
  return ends + measured(labelWidth) + caret
}

export function scopeChipActiveWidth(
  labelWidth: number,
  counterWidth = 0,
  showsClear = false,
): number {
  const label = ends + measured(labelWidth)
  const counter = measured(counterWidth) > 0 ? chip.counterGap + counterWidth : 0
  return label + counter + (showsClear ? clear : 0)
}

/** A fendle chip without text, only with an icon and a caret. */
export function glyphDoorChipWidth(): number {
  return ends + chip.typeIconSize + caret
}

function measured(width: number): number {
  if (!Number.isFinite(width) || width < 0) throw new Error(`not a measured width: ${width}`)
  return width
}
