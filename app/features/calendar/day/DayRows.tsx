import { TextButton } from '@fendles/design/controls/TextButton'
import { type ReactNode, useState } from 'react'

/** A day can have thousands of rows, for example after an import. Drawing all of them at once would freeze the page. */
const INITIAL_ROWS = 50

type Props<Row> = { rows: readonly Row[]; children(row: Row, index: number): ReactNode }

export function DayRows<Row>({ rows, children }: Props<Row>) {
  const [count, setCount] = useState(INITIAL_ROWS)
  const left = rows.length - count
  return (
    <>
      {rows.slice(0, count).map(children)}
      {left > 0 && (
        <TextButton
          label={`Show ${Math.min(left, count)} more`}
          tone="accent"
          onPress={() => setCount(2 * count)}
          testID="day-more-rows"
        />
      )}
    </>
  )
}
