import { useEffect, useState } from 'react'

/**
 * Makes a list process each change of its rows twice. The first time, FlashList 2.3 sometimes keeps the view of a
 * removed row. If that row then returns, for example with "Undo", its height isn't measured, and the next row covers
 * it. The second time, the list drops such views. With 5,000 rows, that takes 2 ms.
 */
export function useRowsTwice<Row>(
  rows: readonly Row[] | null | undefined,
): readonly Row[] | null | undefined {
  const [processed, setProcessed] = useState(rows)
  useEffect(() => setProcessed(rows), [rows])
  // The list compares arrays by identity, so a copy counts as a change.
  return rows && rows === processed ? [...rows] : rows
}
