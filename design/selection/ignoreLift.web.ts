/**
 * Ignores the next click after a row was selected with a long press. Browsers can treat lifting the finger as a
 * tap on whatever is now under it, which would deselect the row.
 */
export function ignoreLift(): void {
  const waiting = new AbortController()
  const options = { capture: true, signal: waiting.signal }
  const end = () => waiting.abort()
  window.addEventListener('pointerdown', end, options)
  window.addEventListener('keydown', end, options)
  window.addEventListener(
    'click',
    (event) => {
      event.stopPropagation()
      end()
    },
    options,
  )
}
