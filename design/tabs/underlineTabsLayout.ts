type Measures = {
  gap: number
  /** If the tabs only fit on one line with a smaller gap than this, they wrap. */
  minGap: number
  /** Null until measured, like `tabWidths`. */
  rowWidth: number | null
  tabWidths: readonly number[] | null
}

/** If the tabs don't fit on one line, moves them closer together. If that isn't enough, wraps them. */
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
