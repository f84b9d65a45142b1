const AFTER_FRAME_MS = 8
/** Hidden pages don't draw frames. There, `afterFrame` resolves after this time. */
const NO_FRAME_MS = 64

/** Resolves just after the next frame, for work that mustn't delay drawing. */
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
