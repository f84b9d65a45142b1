const AFTER_FRAME_MS = 8
/** A page that nobody looks at draws no frames. */
const NO_FRAME_MS = 64

/** Resolves a little after the next frame, for work that must not keep the screen from drawing. */
export function afterFrame(): Promise<void> {
  return new Promise((resolve) => {
    const frame = requestAnimationFrame(() => setTimeout(finish, AFTER_FRAME_MS))
    const timer = setTimeout(finish, NO_FRAME_MS)
    function finish() {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
      resolve()
    }
  })
}
