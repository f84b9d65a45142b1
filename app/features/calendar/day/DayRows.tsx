import { TextButton } from '@fendles/design/controls/TextButton'
import { type ReactNode, useState } from 'react'

/** A day may hold thousands, of an import for instance: drawn at once, they would stop the page. */
const FIRST_ROWS = 50

type Props<Row> = { rows: readonly Row[]; children(row: Row, at: number): ReactNode }

/** The first rows of a long list, with a way to see as many again. */
export function DayRows<Row>({ rows, children }: Props<Row>) {
  const [count, setCount] = useState(FIRST_ROWS)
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
