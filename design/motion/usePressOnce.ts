import { useRef } from 'react'

const DOUBLE_TAP_MS = 400

/**
 * What takes a while is done once, however often one presses meanwhile. `onPress` gives the promise
 * of its end; without one, as when stepping through pages, each press counts.
 */
export function usePressOnce<Press extends unknown[]>(
  onPress: ((...press: Press) => unknown) | null | undefined,
): ((...press: Press) => void) | undefined {
  const isAtWork = useRef(false)
  if (!onPress) return undefined
  return (...press) => {
    if (isAtWork.current) return
    const work = onPress(...press)
    if (!(work instanceof Promise)) return
    isAtWork.current = true
    // Some work is done before the second of two quick taps.
    const doubleTap = new Promise((end) => setTimeout(end, DOUBLE_TAP_MS))
    void Promise.all([work, doubleTap]).finally(() => {
      isAtWork.current = false
    })
  }
}
