import type { EditorView } from '@codemirror/view'

/** CodeMirror draws this many more pixels than are visible. */
const DRAWN_MARGIN = 1000
/**
 * Stops drawing after this many steps, so that very long notes open quickly. If the person was
 * further down, the restored position can be off by several screens.
 */
const MAX_STEPS = 40

/**
 * Scrolls to where the person stopped reading. CodeMirror only estimates the height of text that it has never drawn, so
 * this draws everything above first. Otherwise, a long note could open in the wrong place.
 */
export function restoreScroll(view: EditorView, scrollTop: number): void {
  const { scrollDOM } = view
  const step = scrollDOM.clientHeight + DRAWN_MARGIN
  for (let top = 0; top < Math.min(scrollTop, MAX_STEPS * step); top += step) drawAt(view, top)
  drawAt(view, scrollTop)
  // Drawing can move the text.
  scrollDOM.scrollTop = scrollTop
}

function drawAt(view: EditorView, top: number): void {
  view.scrollDOM.scrollTop = top
  view.requestMeasure()
  // Asking for a height makes the editor measure immediately.
  view.elementAtHeight(0)
}
