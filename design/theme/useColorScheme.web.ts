import { useSyncExternalStore } from 'react'

const DARK = '(prefers-color-scheme: dark)'

export function useColorScheme(): 'light' | 'dark' {
  return useSyncExternalStore(watch, read)
}

function watch(onChange: () => void): () => void {
  // `read` needs an object of its own, because Chromium sends no event if `matches` is read between the change and its
  // event.
  const query = window.matchMedia(DARK)
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

function read(): 'light' | 'dark' {
  return window.matchMedia(DARK).matches ? 'dark' : 'light'
}
