import { useState } from 'react'

/** How many rows a card shows until the person asks for all of them. */
const MAX_ROWS = 6

/** The first rows of a card, and what `SeeAllRow` needs to show the others. */
export function useCappedRows<Row>(rows: readonly Row[], maxRows = MAX_ROWS) {
  const [isExpanded, setExpanded] = useState(false)
  if (isExpanded || rows.length <= maxRows) return { shown: rows, seeAll: null }
  const seeAll = { label: `See all ${rows.length}`, onPress: () => setExpanded(true) }
  return { shown: rows.slice(0, maxRows), seeAll }
}
