import { useRef, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import { useSharedValue } from 'react-native-reanimated'
import { flattenFrames, type TabFrame } from './underline'

/** Measures a row of `count` tabs. The UI thread gets `frames` once every tab is measured. */
export function useUnderlineTabsMeasure(count: number) {
  const [rowWidth, setRowWidth] = useState<number | null>(null)
  const [tabWidths, setTabWidths] = useState<Readonly<Record<string, number>>>({})
  const measured = useRef(new Map<number, TabFrame>())
  const published = useRef<number[]>([])
  const frames = useSharedValue<number[]>([])

  const publish = () => {
    const all = Array.from({ length: count }, (_, index) => measured.current.get(index))
    if (!all.every((frame) => frame !== undefined)) return
    const next = flattenFrames(all)
    if (sameNumbers(next, published.current)) return
    published.current = next
    frames.set(next)
  }

  return {
    rowWidth,
    tabWidths,
    frames,
    onRowLayout: (event: LayoutChangeEvent) => setRowWidth(event.nativeEvent.layout.width),
    onTabLayout: (key: string, index: number, event: LayoutChangeEvent) => {
      const { x: left, y: top, width, height } = event.nativeEvent.layout
      setTabWidths((widths) => (widths[key] === width ? widths : { ...widths, [key]: width }))
      measured.current.set(index, { left, top, width, height })
      publish()
    },
  }
}

function sameNumbers(some: readonly number[], others: readonly number[]): boolean {
  return some.length === others.length && some.every((value, index) => value === others[index])
}
