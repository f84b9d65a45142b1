import { isTextField } from '../keyboard/isTextField'
import { isUsingKeyboard } from '../keyboard/isUsingKeyboard'
import { isFocusOnMessage, onMessageLeft } from './leaveMessage.web'
import { focusControl, focusedPath, returnFocus } from './returnFocus'

/** A part of the page that covers the rest, such as a sheet. */
type Layer = {
  element: HTMLElement
  /**
   * Elements to return the focus to when the layer closes, best first: the element that had the
   * focus before, then its ancestors, then the `wayBack` of the layer around them, if any.
   */
  wayBack: Element[]
}

/** Open layers, lowest first. */
let layers: Layer[] = []
/** The elements that are inert because a layer covers them. */
let unreachable: Element[] = []

// The window receives this event just before an iframe in the app gets the focus.
window.addEventListener('blur', () => setTimeout(takeFocusBack))
onMessageLeft(() => {
  if (isFocusOnMessage()) layers.at(-1)?.element.focus({ preventScroll: true })
})

/** React Native removes the focus from most text fields this soon after Return. Many save what was typed then. */
const BLUR_AFTER_RETURN_MS = 20

// People who use the keyboard go on in the field. Otherwise, Tab could start again at the top of the page.
document.addEventListener(
  'keydown',
  ({ key, target }) => {
    if (key !== 'Enter' || !isTextField(target) || !isUsingKeyboard()) return
    setTimeout(() => {
      if (document.activeElement === document.body) focusControl(target)
    }, BLUR_AFTER_RETURN_MS)
  },
  { capture: true },
)

// A layer has the focus itself until the person moves it. What they type then goes to its first field, such as a search,
// but isn't added to a text that is already there.
document.addEventListener('keydown', ({ key, ctrlKey, metaKey, altKey, target }) => {
  const isTyped = /^[^ ]$/u.test(key) && !ctrlKey && !metaKey && !altKey
  if (!isTyped || !(target instanceof Element) || target !== layers.at(-1)?.element) return
  const field = target.querySelector<HTMLInputElement>('input, textarea')
  if (field?.value === '') field.focus()
})

/** Call the returned function when the layer closes, to restore the focus. */
export function trapFocus(layer: Layer): () => void {
  layers = [...layers, layer]
  disableElementsBelow()
  if (!layer.element.contains(document.activeElement)) layer.element.focus({ preventScroll: true })
  return () => {
    layers = layers.filter((open) => open !== layer)
    disableElementsBelow()
    if (hasFocus(layer)) returnFocus(layer.wayBack)
  }
}

/** If a layer covers the control, the focus goes there when the layer closes. Returns false if none does. */
export function returnFocusTo(control: Element): boolean {
  const top = layers.at(-1)
  if (!top || !unreachable.some((part) => part.contains(control))) return false
  top.wayBack = [control, ...top.wayBack]
  return true
}

/** The `wayBack` of a layer that opens now. */
export function currentReturnPath(): Element[] {
  const path = focusedPath()
  const below = layers.find(({ element }) => path.includes(element))
  if (!below) return path
  return [...path.slice(0, path.indexOf(below.element)), ...below.wayBack]
}

/** Takes the focus back from iframes below the top layer, which can grab it when they finish loading. */
function takeFocusBack(): void {
  const { activeElement } = document
  if (unreachable.some((part) => part.contains(activeElement))) {
    layers.at(-1)?.element.focus({ preventScroll: true })
  }
}

/** Whether the focus is in the layer or nowhere. False if another layer has taken it in the meantime. */
function hasFocus({ element, wayBack }: Layer): boolean {
  const { activeElement } = document
  if (activeElement === null || activeElement === document.body) return true
  // Text in a layer can be edited in an iframe that isn't inside the layer's element.
  const isLayerIframe = activeElement.tagName === 'IFRAME' && !wayBack.includes(activeElement)
  return isLayerIframe || element.contains(activeElement)
}

/**
 * Makes everything below the top layer inert. What comes later in the document, such as toasts, is above the
 * layer and stays usable.
 */
function disableElementsBelow(): void {
  for (const element of unreachable) element.toggleAttribute('inert', false)
  unreachable = elementsBelow(layers.at(-1)?.element)
  for (const element of unreachable) element.toggleAttribute('inert', true)
}

function elementsBelow(layer: Element | undefined): Element[] {
  const found: Element[] = []
  for (let part = layer; part && part !== document.body; part = part.parentElement ?? undefined) {
    const siblings = [...(part.parentElement?.children ?? [])]
    found.push(...siblings.slice(0, siblings.indexOf(part)))
  }
  // Elements that are inert for other reasons stay inert.
  return found.filter((element) => !element.hasAttribute('inert'))
}
