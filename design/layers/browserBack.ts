import { forgetTap, layersChanged } from './strayTap'

/** False lets the layer below handle going back. */
type BackHandler = () => boolean

/** The layer opened last comes last. */
let handlers: readonly BackHandler[] = []

export function handleGoingBack(handler: BackHandler): () => void {
  if (handlers.length === 0) addHistoryEntry()
  handlers = [...handlers, handler]
  layersChanged()
  return () => {
    layersChanged()
    handlers = handlers.filter((other) => other !== handler)
  }
}

/** Calls the handlers, last one first, until one returns true. */
function runHandlers(): boolean {
  return handlers.findLast((handler) => handler()) !== undefined
}

/**
 * Called before the router starts. Chromium calls listeners on `window` in the order they were added, even capturing
 * ones, so a listener added later would run after the router's.
 */
export function listenToBrowser(): void {
  window.addEventListener('popstate', handlePopState, { capture: true })
  for (const name of ['keydown', 'keyup'] as const) {
    // Captured, because text fields stop these events.
    window.addEventListener(name, handleEscape, { capture: true })
  }
  navigationApi?.addEventListener('navigate', ({ destination, userInitiated, navigationType }) => {
    if (navigationType !== 'traverse') return
    const delta = destination.index - (navigationApi.currentEntry?.index ?? 0)
    lastStep = { delta, userInitiated }
    if (userInitiated) forgetTap()
  })
}

/**
 * Not available in every browser. Without it, the app's own history changes can't be distinguished from the person's.
 */
const navigationApi = 'navigation' in window ? window.navigation : null
let lastStep = { delta: -1, userInitiated: true }

let isReturning = false

/** If a layer handles going back, returns to the page that the browser has just left. */
function handlePopState(event: PopStateEvent): void {
  if (isReturning) {
    isReturning = false
    event.stopImmediatePropagation()
  } else if (lastStep.userInitiated && runHandlers()) {
    isReturning = true
    event.stopImmediatePropagation()
    history.go(-lastStep.delta)
  } else if (lastStep.delta < 0 && event.state?.[IS_LOWEST_KEY]) {
    history.back()
  }
}

const IS_LOWEST_KEY = 'isLowest'

/**
 * On the first page of the app, the back button would leave the app without calling any handler. So the page gets a
 * second history entry, and going back from it calls the handlers. If none returns true, the first entry is skipped,
 * so that the person leaves the app.
 */
function addHistoryEntry(): void {
  const currentEntry = navigationApi?.currentEntry
  if (!currentEntry || navigationApi.entries()[currentEntry.index - 1]?.sameDocument) return
  const { state } = history
  history.replaceState({ ...state, [IS_LOWEST_KEY]: true }, '')
  history.pushState(state, '')
}

let isEscapeHandled = false

/** Stops other listeners from receiving an Escape that was handled, including its keyup event. */
function handleEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.isComposing) return
  if (event.type === 'keydown') isEscapeHandled = runHandlers()
  if (!isEscapeHandled) return
  // The tap detection doesn't receive this key event, so reset it here.
  forgetTap()
  event.preventDefault()
  event.stopImmediatePropagation()
}
