import { useEffect, useEffectEvent } from 'react'

/** Functions that close each open layer, lowest first. */
let layers: readonly (() => void)[] = []

/**
 * Closes a layer that covers all screens, such as a menu, before a page opens, because the page would be hidden
 * behind it. Layers that belong to one screen use `ScreenInFrontContext` instead.
 */
export function useCloseBeforePage(isOpen: boolean, leave: () => void): void {
  const leaveNow = useEffectEvent(leave)
  useEffect(() => (isOpen ? closeBeforePage(() => leaveNow()) : undefined), [isOpen])
}

/** Like `useCloseBeforePage`, for use outside of components. Returns a function that unregisters the layer. */
export function closeBeforePage(leave: () => void): () => void {
  layers = [...layers, leave]
  return () => {
    layers = layers.filter((other) => other !== leave)
  }
}

/** Called before a page opens. */
export function closeLayersBeforePage(): void {
  for (const leave of layers.toReversed()) leave()
}
