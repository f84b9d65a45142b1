/** A sheet's part of the page. */
type Layer = {
  element: HTMLElement
  /** Returns false where the key belongs to the layer below. */
  onBack(): boolean
  /** What had the focus before, and before that, in case the first has gone. */
  wayBack: Element[]
}

/** The lowest first. */
let layers: Layer[] = []
let unreachable: HTMLElement[] = []

/**
 * Gives the focus and the Escape key to a layer for as long as it's the uppermost one. Returns the
 * way to close it.
 */
export function openLayer(layer: Layer): () => void {
  layers = [...layers, layer]
  shutOffWhatLiesBelow()
  if (!layer.element.contains(document.activeElement)) layer.element.focus({ preventScroll: true })
  // Captured, because a text field keeps its keys to itself.
  document.addEventListener('keydown', answerEscape, { capture: true })
  return () => {
    layers = layers.filter((open) => open !== layer)
    shutOffWhatLiesBelow()
    if (layers.length === 0)
      document.removeEventListener('keydown', answerEscape, { capture: true })
    // Another sheet may have taken it meanwhile.
    const { activeElement } = document
    const isFree = activeElement === document.body || layer.element.contains(activeElement)
    if (isFree) returnFocus(layer.wayBack)
  }
}

export function wayBackToFocus(): Element[] {
  const { activeElement } = document
  if (activeElement === null) return []
  const below = layers.find(({ element }) => element.contains(activeElement))
  return [activeElement, ...(below?.wayBack ?? [])]
}

function returnFocus(wayBack: Element[]): void {
  const opener = wayBack.find(({ isConnected }) => isConnected)
  if (opener instanceof HTMLElement) opener.focus()
}

/** What is drawn later, such as the app's message, lies above the layer and stays within reach. */
function shutOffWhatLiesBelow(): void {
  const top = layers.at(-1)?.element
  const siblings = [...(top?.parentElement?.children ?? [])] as HTMLElement[]
  for (const element of unreachable) element.inert = false
  unreachable = top ? siblings.slice(0, siblings.indexOf(top)) : []
  for (const element of unreachable) element.inert = true
}

function answerEscape({ key, isComposing, target }: KeyboardEvent): void {
  if (key !== 'Escape' || isComposing || isInAnotherWindow(target)) return
  layers.findLast(({ onBack }) => onBack())
}

/** An alert stands outside the app's own elements and closes by itself. */
function isInAnotherWindow(target: EventTarget | null): boolean {
  const isInApp = layers.some(({ element }) => element.parentElement?.contains(target as Node))
  return target !== document.body && !isInApp
}
