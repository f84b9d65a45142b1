import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useSyncExternalStore } from 'react'

const NORMAL_ROOT_SIZE = 16

/** The browser's text-size setting, as a factor. */
export function useFontScale(): number {
  return useSyncExternalStore(subscribe, scale.get)
}

const scale = createObservableValue(readScale())

function subscribe(changed: () => void): () => void {
  watchRootSize()
  return scale.subscribe(changed)
}

let ruler: HTMLElement | null = null

/** Browsers have no event for changes of the text size, so this observes an element whose width depends on it. */
function watchRootSize(): void {
  if (ruler !== null) return
  ruler = document.createElement('div')
  Object.assign(ruler.style, { position: 'absolute', visibility: 'hidden', width: '1rem' })
  document.body.append(ruler)
  const observer = new ResizeObserver(() => scale.set(readScale()))
  observer.observe(ruler)
}

function readScale(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / NORMAL_ROOT_SIZE
}
