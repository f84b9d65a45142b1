import { useLayoutEffect, useRef, useState } from 'react'
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native'

/**
 * The place of a row in a long list. Browsers tell a new size a moment late, to whom the place
 * belonged when it changed: by then it may hold another row, and the list have fewer than before,
 * which would end in "index out of bounds, not enough layouts".
 */
export function ListCell({ onLayout, ...props }: ViewProps) {
  const latest = useRef(onLayout)
  useLayoutEffect(() => {
    latest.current = onLayout
  })
  const [tell] = useState(() => (event: LayoutChangeEvent) => latest.current?.(event))
  return <View {...props} onLayout={tell} />
}
