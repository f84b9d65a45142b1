import { useSyncExternalStore } from 'react'

const DARK = '(prefers-color-scheme: dark)'

/** Whether the device is in light or dark mode. */
export function useColorScheme(): 'light' | 'dark' {
  return useSyncExternalStore(watch, read)
}

function watch(onChange: () => void): () => void {
  // Creates its own query object, because Chromium reports no changes on one that was read before it had a listener.
  const query = window.matchMedia(DARK)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

function read(): 'light' | 'dark' {
  return window.matchMedia(DARK).matches ? 'dark' : 'light'
}
