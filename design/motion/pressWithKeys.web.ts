import type { KeyDownEvent } from 'react-native'

/**
 * Returns an `onKeyDown` handler that lets the space bar press a checkbox, tab or switch, and arrow keys move to
 * the next tab or radio button. Browsers only do this for native controls.
 */
export function pressWithKeys(press: () => void) {
  return (event: KeyDownEvent) => {
    const { key } = event.nativeEvent
    const next = neighbour(steps[key] ?? 0)
    if (key !== ' ' && !next && !isEnterOnLink(key)) return
    // Prevents the page from scrolling.
    event.preventDefault()
    if (!next) return press()
    next.focus()
    next.click()
  }
}

/** React Native leaves the Enter key on links to the browser, which only handles links with an address. */
function isEnterOnLink(key: string): boolean {
  return key === 'Enter' && document.activeElement?.getAttribute('role') === 'link'
}

const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }

/** The tab or radio button `step` positions from the focused one. Continues at the other end. */
function neighbour(step: number): HTMLElement | undefined {
  const group = document.activeElement?.closest('[role=tablist], [role=radiogroup]')
  if (step === 0 || !group) return undefined
  const choices = [...group.querySelectorAll<HTMLElement>('[role=tab], [role=radio]')]
  const here = choices.findIndex((choice) => choice.matches(':focus'))
  return here === -1 ? undefined : choices.at((here + step) % choices.length)
}
