import { useSyncExternalStore } from 'react'

const NORMAL_ROOT_SIZE = 16

/** How much larger than normal the person reads text, by the browser's setting. */
export function useFontScale(): number {
  return useSyncExternalStore(subscribe, fontScale)
}

function fontScale(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / NORMAL_ROOT_SIZE
}

function subscribe(changed: () => void): () => void {
  const root = new ResizeObserver(changed)
  root.observe(document.documentElement)
  return () => root.disconnect()
}
