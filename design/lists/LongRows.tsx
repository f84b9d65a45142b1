import { type ReactNode, useEffect, useState } from 'react'

const AT_ONCE = 10

type Props<Row> = { rows: readonly Row[]; renderRow(row: Row): ReactNode }

/**
 * Rows among others that scroll, such as the words of two hours: drawn at once, they would stop the
 * page for seconds. The next ones come as soon as these show.
 */
export function LongRows<Row>({ rows, renderRow }: Props<Row>) {
  const [showsRest, setShowsRest] = useState(false)
  const hasRest = rows.length > AT_ONCE
  useEffect(() => {
    if (!hasRest) return
    const next = setTimeout(setShowsRest, 0, true)
    return () => clearTimeout(next)
  }, [hasRest])
  return (
    <>
      {rows.slice(0, AT_ONCE).map(renderRow)}
      {hasRest && showsRest && <LongRows rows={rows.slice(AT_ONCE)} renderRow={renderRow} />}
    </>
  )
}
