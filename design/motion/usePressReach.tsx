import { useState } from 'react'
import type { LayoutChangeEvent, PressableProps } from 'react-native'

/** The least width and height, in points, that a finger hits without aiming. */
const FINGER = 44

type OnLayout = PressableProps['onLayout']

/**
 * Lets a control smaller than a finger be pressed a little beside it. Spread `props` onto its
 * pressable and put `area` before its children. Browsers need the twin of this file.
 */
export function usePressReach(onLayout?: OnLayout) {
  const [{ x, y }, setMissing] = useState({ x: 0, y: 0 })
  const measure = (event: LayoutChangeEvent) => {
    const { width, height } = event.nativeEvent.layout
    const missing = { x: missingTo(FINGER, width), y: missingTo(FINGER, height) }
    setMissing((known) => (known.x === missing.x && known.y === missing.y ? known : missing))
    onLayout?.(event)
  }
  return {
    props: { onLayout: measure, hitSlop: { left: x, right: x, top: y, bottom: y } },
    area: null,
  }
}

function missingTo(least: number, length: number): number {
  return Math.max(0, (least - length) / 2)
}
