export const space = { s1: 4, s2: 8, s3: 12, s4: 16, s5: 20, s6: 24, s8: 32, s10: 40 }

export const layout = {
  /** The margin on both sides of a screen's content. */
  gutter: 16,
  cardPadding: 16,
  rowMin: 52,
  rowDense: 48,
  sectionGap: 24,
  titleGap: 12,
  gridGap: 12,
}

export const size = {
  control: 36,
  chip: 32,
  search: 44,
  button: 48,
  capture: 56,
  tabPill: 64,
  toolPill: 52,
  grabberWidth: 36,
  grabberHeight: 5,
  cardLarge: 300,
  thumb: 56,
  swatch: 36,
  /** The space for an icon at the start of a row. */
  rowLead: 28,
  check: 22,
}

export const icon = { row: 20, tab: 24, tool: 22, mark: 16, caret: 14, empty: 28 }

/** Draws the focus ring inside a control, for places where a ring around the control would be cut off. */
export const ringInside = { outlineOffset: -3 }

export const radius = { sm: 8, md: 12, lg: 16, xl: 24, pill: 999 }
