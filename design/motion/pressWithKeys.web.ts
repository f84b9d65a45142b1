import type { KeyDownEvent } from 'react-native'

/**
 * Returns an `onKeyDown` handler that lets the space bar press a checkbox, tab or switch, and arrow keys move between
 * tabs and radio buttons. Browsers only do this for native controls.
 */
export function pressWithKeys(press: () => void) {
  return (event: KeyDownEvent) => {
    const { key, shiftKey } = event.nativeEvent
    if (key === 'Tab') return passRadioButtons(shiftKey)
    const next = neighbour(key)
    if (key !== ' ' && !next && !isEnterOnLink(key)) return
    // Prevents the page from scrolling.
    event.preventDefault()
    if (!next) return press()
    next.focus()
    // Arrow keys open tabs immediately, but don't select radio buttons, because many sheets close after a selection.
    if (next.matches('[role=tab]')) next.click()
  }
}

/** React Native leaves the Enter key on links to the browser, which only handles links with an address. */
function isEnterOnLink(key: string): boolean {
  return key === 'Enter' && document.activeElement?.getAttribute('role') === 'link'
}

document.addEventListener('keydown', ignoreHeldKey, { capture: true })
document.addEventListener('focusin', enterAtSelected)

/** A key that is held down presses a control only once. Otherwise it would tick a task, untick it, and so on. */
function ignoreHeldKey(event: KeyboardEvent): void {
  const { repeat, key, target } = event
  const isOnControl =
    target instanceof Element && target.matches('button, [tabindex="0"]:not(input, textarea)')
  if (!repeat || !isOnControl || (key !== 'Enter' && key !== ' ')) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Makes Tab enter a group of radio buttons at the selected one. */
function enterAtSelected({ target, relatedTarget }: FocusEvent): void {
  if (!(target instanceof Element) || !target.matches('[role=radio]:focus-visible')) return
  const group = radioGroupOf(target)
  if (!group || radioGroupOf(relatedTarget as Element | null) === group) return
  group.querySelector<HTMLElement>('[aria-checked=true]')?.focus()
}

/** Makes Tab leave a group of radio buttons. Otherwise it would stop at each one, such as every day of a calendar. */
function passRadioButtons(isBackwards: boolean): void {
  const group = radioGroupOf(document.activeElement)
  if (!group) return
  const choices = group.querySelectorAll<HTMLElement>('[role=radio]')
  // The browser moves the focus on from here.
  choices[isBackwards ? 0 : choices.length - 1]?.focus({ preventScroll: true })
}

function radioGroupOf(element: Element | null): Element | null {
  const group = element?.closest('[role=radiogroup]')
  // If the group also contains normal buttons, Tab must stop at them, because the arrow keys skip them.
  return group && !group.querySelector('button') ? group : null
}

const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }

/** The tab or radio button that an arrow key leads to. Continues at the other end. */
function neighbour(key: string): HTMLElement | undefined {
  const step = steps[key]
  const group = document.activeElement?.closest('[role=tablist], [role=radiogroup]')
  if (step === undefined || !group) return undefined
  const choices = [...group.querySelectorAll<HTMLElement>('[role=tab], [role=radio]')]
  const focused = choices.find((choice) => choice.matches(':focus'))
  if (!focused) return undefined
  const column = choices.filter((choice) => leftOf(choice) === leftOf(focused))
  const isInGrid = column.length > 1 && (key === 'ArrowUp' || key === 'ArrowDown')
  const reachable = isInGrid ? column : choices
  return reachable.at((reachable.indexOf(focused) + step) % reachable.length)
}

const leftOf = (choice: Element) => Math.round(choice.getBoundingClientRect().left)
