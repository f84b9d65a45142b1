import { useLayoutEffect, useRef, useState } from 'react'
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native'

/**
 * A cell of a long list. Browsers report a changed size a moment late. By then the cell may have been reused for
 * another row, or the list may be shorter, which would throw "index out of bounds, not enough layouts". This ignores
 * such outdated reports.
 */
export function ListCell({ onLayout, ...props }: ViewProps) {
  const latest = useRef(onLayout)
  useLayoutEffect(() => {
    latest.current = onLayout
  })
  const [tell] = useState(() => (event: LayoutChangeEvent) => latest.current?.(event))
  return <View {...props} onLayout={tell} />
}
