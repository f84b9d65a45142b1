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
  counterGap: 5,
  sortGlyphGap: 5,
  typeIconSize: 12,
}

export const chipLabelStyle = { fontFamily: families.sansSemiBold, fontSize: 12, letterSpacing: 0 }

/** The "+3" on a chip whose fendle includes nested fendles. */
export const rollUpCounterStyle = {
  fontFamily: families.sansSemiBold,
  fontSize: 11,
  letterSpacing: 0,
}
