import { useSyncExternalStore } from 'react'

const DARK = '(prefers-color-scheme: dark)'

/** Whether the device is in light or dark mode. */
export function useColorScheme(): 'light' | 'dark' {
  return useSyncExternalStore(watch, read)
}

function watch(onChange: () => void): () => void {
  // Can't share this object with `read`. Chromium sends no event if `matches` is read between the change and its event.
  const query = window.matchMedia(DARK)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

function read(): 'light' | 'dark' {
  return window.matchMedia(DARK).matches ? 'dark' : 'light'
}
