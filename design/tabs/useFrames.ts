import { useLayoutEffect, useRef, useState } from 'react'
import type { HostInstance } from 'react-native'

/** The position and size of a child in its row. */
export type Frame = { left: number; top: number; width: number; height: number }

/**
 * Measures the children of a row, identified by keys. `frames` is null until all have been
 * measured. Call `measure` in `onLayout` of the row and of every child. It always measures all
 * children, because a child that grows moves the others, and browsers don't report that.
 */
export function useFrames<Key extends string>(keys: readonly Key[]) {
  const children = useRef(new Map<Key, HostInstance | null>())
  const [frames, setFrames] = useState<readonly Frame[] | null>(null)

  const measure = () => {
    const found = keys.flatMap((key) => frameOf(children.current.get(key)))
    if (found.length < keys.length) return
    setFrames((previous) => (JSON.stringify(previous) === JSON.stringify(found) ? previous : found))
  }
  // A render can move children without changing their size.
  useLayoutEffect(measure)

  const childRef = (key: Key) => (child: HostInstance | null) => {
    children.current.set(key, child)
  }
  return { frames, measure, childRef }
}

function frameOf(child: HostInstance | null | undefined): Frame[] {
  if (!child || child.offsetWidth === 0) return []
  const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = child
  return [{ left, top, width, height }]
}
