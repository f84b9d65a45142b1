type Measures = {
  /** Between two tabs, and the least it may shrink to before the tabs wrap. */
  gap: number
  minGap: number
  /** Null until tabWidths. */
  rowWidth: number | null
  tabWidths: readonly number[] | null
}

/** Brings the tabs closer together, or onto two lines, when they don't fit side by side. */
export function underlineTabsLayout({ gap, minGap, rowWidth, tabWidths }: Measures) {
  const asGiven = { gap, wrap: false }
  if (rowWidth === null || tabWidths === null) return asGiven

  const free = rowWidth - tabWidths.reduce((total, width) => total + width, 0)
  const gaps = tabWidths.length - 1
  if (gaps < 1) return { gap, wrap: free < 0 }
  if (gaps * gap <= free) return asGiven
  const closer = Math.floor(free / gaps)
  return closer >= minGap ? { gap: closer, wrap: false } : { gap: minGap, wrap: true }
}
