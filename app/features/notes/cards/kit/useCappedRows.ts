import { useState } from 'react'

const MAX_ROWS = 6

export function useCappedRows<Row>(rows: readonly Row[], maxRows = MAX_ROWS) {
  const [isExpanded, setExpanded] = useState(false)
  if (isExpanded || rows.length <= maxRows) return { shown: rows, seeAll: null }
  const seeAll = { label: `See all ${rows.length}`, onPress: () => setExpanded(true) }
  return { shown: rows.slice(0, maxRows), seeAll }
}
