import { focusedPlace, returnFocus } from './returnFocus'

/** A part of the page that lies over the rest. */
type Layer = {
  element: HTMLElement
  /** What had the focus before, what lies around that, and what had it before that. */
  wayBack: Element[]
}

/** The lowest first. */
let layers: Layer[] = []
let unreachable: Element[] = []

// What the window hears when a page within the app takes the focus, a moment before that has it.
window.addEventListener('blur', () => setTimeout(keepFromPagesBelow))

/** Gives the focus to a layer for as long as it's the uppermost one. Returns the way to close it. */
export function holdFocus(layer: Layer): () => void {
  layers = [...layers, layer]
  shutOffWhatLiesBelow()
  if (!layer.element.contains(document.activeElement)) layer.element.focus({ preventScroll: true })
  return () => {
    layers = layers.filter((open) => open !== layer)
    shutOffWhatLiesBelow()
    if (hasFocus(layer)) returnFocus(layer.wayBack)
  }
}

export function wayBackToFocus(): Element[] {
  const place = focusedPlace()
  const below = layers.find(({ element }) => place.includes(element))
  if (!below) return place
  return [...place.slice(0, place.indexOf(below.element)), ...below.wayBack]
}

/** Such a page takes the focus by itself once it has loaded, also below a layer. */
function keepFromPagesBelow(): void {
  const { activeElement } = document
  if (unreachable.some((part) => part.contains(activeElement))) {
    layers.at(-1)?.element.focus({ preventScroll: true })
  }
}

/** Another layer may have taken it meanwhile. */
function hasFocus({ element, wayBack }: Layer): boolean {
  const { activeElement } = document
  if (activeElement === null || activeElement === document.body) return true
  // What one writes in a layer can stand in a page of its own, which lies beside it.
  const isItsPage = activeElement.tagName === 'IFRAME' && !wayBack.includes(activeElement)
  return isItsPage || element.contains(activeElement)
}

/** What is drawn later, such as the app's message, lies above the layer and stays within reach. */
function shutOffWhatLiesBelow(): void {
  for (const element of unreachable) element.toggleAttribute('inert', false)
  unreachable = whatLiesBelow(layers.at(-1)?.element)
  for (const element of unreachable) element.toggleAttribute('inert', true)
}

function whatLiesBelow(layer: Element | undefined): Element[] {
  const found: Element[] = []
  for (let part = layer; part && part !== document.body; part = part.parentElement ?? undefined) {
    const siblings = [...(part.parentElement?.children ?? [])]
    found.push(...siblings.slice(0, siblings.indexOf(part)))
  }
  // What is shut off for its own reasons stays so.
  return found.filter((element) => !element.hasAttribute('inert'))
}
