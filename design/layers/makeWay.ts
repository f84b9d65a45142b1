import { useEffect, useEffectEvent } from 'react'

/** How each of them leaves, the lowest first. */
let layers: readonly (() => void)[] = []

/**
 * For what lies over all screens, such as a menu: it leaves before a page opens, which nobody would
 * see else. What belongs to one screen goes and comes with that (`ScreenInFrontContext`).
 */
export function useMakeWay(isOpen: boolean, leave: () => void): void {
  const leaveNow = useEffectEvent(leave)
  useEffect(() => (isOpen ? willMakeWay(() => leaveNow()) : undefined), [isOpen])
}

/** The same outside of components. Gives the way to take it back. */
export function willMakeWay(leave: () => void): () => void {
  layers = [...layers, leave]
  return () => {
    layers = layers.filter((other) => other !== leave)
  }
}

/** A page is about to open. */
export function clearTheWay(): void {
  for (const leave of layers.toReversed()) leave()
}
