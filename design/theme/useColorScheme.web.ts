import { useSyncExternalStore } from 'react'

const DARK = '(prefers-color-scheme: dark)'

export function useColorScheme(): 'light' | 'dark' {
  return useSyncExternalStore(watch, read)
}

function watch(onChange: () => void): () => void {
  // `read` must not use this query: once `matches` has returned the new value, Chromium sends no `change` event.
  const query = window.matchMedia(DARK)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

function read(): 'light' | 'dark' {
  return window.matchMedia(DARK).matches ? 'dark' : 'light'
}
