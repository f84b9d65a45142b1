import type { EditorView } from '@codemirror/view'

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
  for (let steps = 0, top = 0; top < scrollTop && steps < MAX_STEPS; steps++) {
    drawAt(view, top)
    top = view.lineBlockAt(view.viewport.to).bottom
  }
  drawAt(view, scrollTop)
  // Drawing can move the text.
  view.scrollDOM.scrollTop = scrollTop
}

function drawAt(view: EditorView, top: number): void {
  view.scrollDOM.scrollTop = top
  view.requestMeasure()
  // Asking for a height makes the editor measure immediately.
  view.elementAtHeight(0)
}
