import type { FlashListProps } from '@shopify/flash-list'
import { useEffect, useState } from 'react'

type Rows<Row> = FlashListProps<Row>['data']

type Options<Row> = Pick<FlashListProps<Row>, 'data' | 'getItemType'> & {
  keyExtractor(row: Row): string
}

/**
 * Keeps the focus on its row while the list scrolls or changes. FlashList draws new rows with the elements of rows that
 * were removed or scrolled away, so the focus would end up on another row, often out of sight. It only does that for
 * rows of the same type, so the focused row has a type of its own.
 */
export function useRowFocus<Row>({ data: rows, keyExtractor, getItemType }: Options<Row>) {
  const [processed, setProcessed] = useState({ rows, copy: rows, focusedKey: '' })
  // FlashList 2.3 must process each change of the rows twice. The first time, it sometimes keeps the view of a removed
  // row. If that row then returns, for example with "Undo", its height isn't measured, and the next row covers it. With
  // 5,000 rows, this takes 2 ms.
  useEffect(() => {
    setProcessed((last) => (last.rows === rows ? last : { ...last, rows, copy: copyOf(rows) }))
  }, [rows])
  const { focusedKey } = processed
  return {
    data: rows === processed.rows ? processed.copy : rows,
    getItemType: (row: Row, index: number) =>
      keyExtractor(row) === focusedKey ? `focused ${focusedKey}` : getItemType?.(row, index),
    onRowFocus: (row: Row) => {
      const key = keyExtractor(row)
      setProcessed((last) =>
        last.focusedKey === key ? last : { ...last, copy: copyOf(last.rows), focusedKey: key },
      )
    },
  }
}

/** The list compares arrays by identity, so it processes a copy like a change. */
const copyOf = <Row>(rows: Rows<Row>): Rows<Row> => rows && [...rows]
