import type { KeyDownEvent } from 'react-native'

/**
 * Lets the space bar press a check box, tab or switch, and the arrow keys go on to the next tab or
 * radio button: the web's pressable leaves that to the browser, which knows only its own controls.
 * Goes to `onKeyDown`.
 */
export function pressWithKeys(press: () => void) {
  return (event: KeyDownEvent) => {
    const { key } = event.nativeEvent
    const next = neighbour(steps[key] ?? 0)
    if (key !== ' ' && !next && !isEnterOnLink(key)) return
    // Otherwise the page scrolls.
    event.preventDefault()
    if (!next) return press()
    next.focus()
    next.click()
  }
}

/** The pressable takes every link for the browser's own, which knows only those with an address. */
function isEnterOnLink(key: string): boolean {
  return key === 'Enter' && document.activeElement?.getAttribute('role') === 'link'
}

const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }

/** The tab or radio button so many steps from the focused one, round and round. */
function neighbour(step: number): HTMLElement | undefined {
  const group = document.activeElement?.closest('[role=tablist], [role=radiogroup]')
  if (step === 0 || !group) return undefined
  const choices = [...group.querySelectorAll<HTMLElement>('[role=tab], [role=radio]')]
  const here = choices.findIndex((choice) => choice.matches(':focus'))
  return here === -1 ? undefined : choices.at((here + step) % choices.length)
}
