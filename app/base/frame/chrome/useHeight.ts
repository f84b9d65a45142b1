import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import type { HostInstance } from 'react-native'

export type Height = {
  height: number
  props: { ref: RefObject<HostInstance | null>; onLayout(): void }
}

/** The height of the view that gets `props`, known before the first frame is drawn. */
export function useHeight(): Height {
  const view = useRef<HostInstance>(null)
  const [height, setHeight] = useState(0)
  const measure = () => {
    // What isn't shown has no size, and keeps the one it had.
    if (view.current && view.current.offsetWidth > 0) setHeight(view.current.offsetHeight)
  }
  useLayoutEffect(measure)
  return { height, props: { ref: view, onLayout: measure } }
}
