import { type ReactNode, useEffect, useState } from 'react'

const BATCH_SIZE = 10

type Props<Row> = { rows: readonly Row[]; renderRow(row: Row): ReactNode }

/**
 * Renders many rows, such as those of a long transcript, inside other scrolling content. Rendering
 * all at once would freeze the page for seconds, so they are added in batches.
 */
export function LongRows<Row>({ rows, renderRow }: Props<Row>) {
  const [showsRest, setShowsRest] = useState(false)
  const hasRest = rows.length > BATCH_SIZE
  useEffect(() => {
    if (!hasRest) return
    const next = setTimeout(setShowsRest, 0, true)
    return () => clearTimeout(next)
  }, [hasRest])
  return (
    <>
      {rows.slice(0, BATCH_SIZE).map(renderRow)}
      {hasRest && showsRest && <LongRows rows={rows.slice(BATCH_SIZE)} renderRow={renderRow} />}
    </>
  )
}
