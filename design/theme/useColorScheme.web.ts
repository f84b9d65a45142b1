import { useSyncExternalStore } from 'react'

const DARK = '(prefers-color-scheme: dark)'

export function useColorScheme(): 'light' | 'dark' {
  return useSyncExternalStore(watch, read)
}

function watch(onChange: () => void): () => void {
  // `read` must not use this object: Chromium sends no event for a change that `matches` has already shown.
  const query = window.matchMedia(DARK)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

function read(): 'light' | 'dark' {
  return window.matchMedia(DARK).matches ? 'dark' : 'light'
}
