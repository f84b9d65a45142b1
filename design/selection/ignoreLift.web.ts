/**
 * The finger that picked a row by holding it still lies there. Browsers can take its lifting for a tap
 * on what has come under it meanwhile, which would let go of the row again.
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
