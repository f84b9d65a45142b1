import { UNSEEN } from '../type/unseen'

/** Screen readers only notice text that is added a moment after the live region itself. */
const REGION_NOTICED_MS = 100
/** After this time, nobody should come across the text while reading the page. */
const TEXT_REMOVED_MS = 5000

let region: HTMLElement | null = null

export function announce(text: string): void {
  region ??= createRegion()
  // While a layer is open, everything before it in the document is inert, and screen readers ignore it.
  if (region !== document.body.lastElementChild) document.body.append(region)
  setTimeout(addText, REGION_NOTICED_MS, region, text)
}

function createRegion(): HTMLElement {
  const created = document.createElement('div')
  created.setAttribute('aria-live', 'polite')
  created.dataset.testid = 'announcements'
  // Without `top`, it would lie below the page and make the window scroll by a pixel.
  Object.assign(created.style, UNSEEN, { top: 0 })
  return created
}

function addText(to: HTMLElement, text: string): void {
  const line = document.createElement('p')
  line.textContent = text
  to.append(line)
  setTimeout(() => line.remove(), TEXT_REMOVED_MS)
}
