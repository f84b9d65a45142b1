import { useEffect, useEffectEvent } from 'react'

/** Functions that close each open layer, lowest first. */
let layers: readonly (() => void)[] = []

/**
 * Closes a layer that covers all screens, such as a menu, before a page opens, because the page would be hidden
 * behind it. Layers that belong to one screen use `ScreenInFrontContext` instead.
 */
export function useCloseBeforePage(isOpen: boolean, close: () => void): void {
  const closeNow = useEffectEvent(close)
  useEffect(() => (isOpen ? closeBeforePage(() => closeNow()) : undefined), [isOpen])
}

/** Like `useCloseBeforePage`, for use outside of components. */
export function closeBeforePage(close: () => void): () => void {
  layers = [...layers, close]
  return () => {
    layers = layers.filter((other) => other !== close)
  }
}

export function closeLayersBeforePage(): void {
  for (const close of layers.toReversed()) close()
}
