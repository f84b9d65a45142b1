import { useLayoutEffect, useRef, useState } from 'react'
import type { HostInstance } from 'react-native'

/** Where one child stands in its row. */
export type Frame = { left: number; top: number; width: number; height: number }

/**
 * Where the children of a row stand, by their keys; null until all of them are measured. Browsers
 * report a child that changes its size, but none that it pushes aside: let every child and the row
 * call `measure` in `onLayout`, and all are measured again.
 */
export function useFrames<Key extends string>(keys: readonly Key[]) {
  const children = useRef(new Map<Key, HostInstance | null>())
  const [frames, setFrames] = useState<readonly Frame[] | null>(null)

  const measure = () => {
    const found = keys.flatMap((key) => frameOf(children.current.get(key)))
    if (found.length < keys.length) return
    setFrames((known) => (JSON.stringify(known) === JSON.stringify(found) ? known : found))
  }
  // What a render changes may move children without a new size.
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
