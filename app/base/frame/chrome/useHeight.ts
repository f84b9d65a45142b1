import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import type { HostInstance } from 'react-native'

export type Height = {
  height: number
  props: { ref: RefObject<HostInstance | null>; onLayout(): void }
}

/** Measures a view's height before the first frame is drawn. Pass `props` to the view. */
export function useHeight(): Height {
  const view = useRef<HostInstance>(null)
  const [height, setHeight] = useState(0)
  const measure = () => {
    // A hidden view measures 0, so its last height is kept.
    if (view.current && view.current.offsetWidth > 0) setHeight(view.current.offsetHeight)
  }
  useLayoutEffect(measure)
  return { height, props: { ref: view, onLayout: measure } }
}
