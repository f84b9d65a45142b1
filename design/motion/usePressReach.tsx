import { useState } from 'react'
import type { LayoutChangeEvent, PressableProps } from 'react-native'

/** In points. */
const MIN_TOUCH_SIZE = 44

type OnLayout = PressableProps['onLayout']

/**
 * Enlarges the touch area of small controls. Spread `props` onto the pressable and render `area`
 * before its children. `area` is null here, because only browsers need it.
 */
export function usePressReach(onLayout?: OnLayout) {
  const [{ x, y }, setMissing] = useState({ x: 0, y: 0 })
  const measure = (event: LayoutChangeEvent) => {
    const { width, height } = event.nativeEvent.layout
    const missing = {
      x: missingPerSide(width),
      y: missingPerSide(height),
    }
    setMissing((previous) =>
      previous.x === missing.x && previous.y === missing.y ? previous : missing,
    )
    onLayout?.(event)
  }
  return {
    props: { onLayout: measure, hitSlop: { left: x, right: x, top: y, bottom: y } },
    area: null,
  }
}

function missingPerSide(length: number): number {
  return Math.max(0, (MIN_TOUCH_SIZE - length) / 2)
}
