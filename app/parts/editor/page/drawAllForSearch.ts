import { ViewPlugin } from '@codemirror/view'
import { SEARCH_OPENED, watchBrowserSearch } from '../browserSearch'

/** Drawing a longer note would block the page for several seconds. */
const MAX_LENGTH = 500_000

/**
 * Browsers can only search text that is drawn, and CodeMirror only draws the lines on screen. So
 * when the person opens the browser's search, this draws the whole note until they edit it.
 */
export const drawAllForSearch = ViewPlugin.define((view) => {
  // CodeMirror has no option for this, so this uses the internal flag with which it draws all lines for printing.
  const { viewState } = view as unknown as { viewState: { printing: boolean } }
  const setDrawsAll = (drawsAll: boolean) => {
    viewState.printing = drawsAll
    view.requestMeasure()
  }
  const drawAll = () => {
    if (view.dom.isConnected && view.state.doc.length <= MAX_LENGTH) setDrawsAll(true)
  }
  const onMessage = ({ data }: MessageEvent) => {
    if (data === SEARCH_OPENED) drawAll()
  }
  // Firefox selects each match. CodeMirror would undo that, so Firefox wouldn't scroll to it.
  const onSelection = (event: Event) => {
    if (viewState.printing && !document.hasFocus()) event.stopPropagation()
  }
  const stopWatching = watchBrowserSearch(drawAll)
  window.addEventListener('message', onMessage)
  window.addEventListener('selectionchange', onSelection, { capture: true })
  view.dom.addEventListener('beforeinput', () => {
    if (viewState.printing) setDrawsAll(false)
  })
  return {
    destroy() {
      stopWatching()
      window.removeEventListener('message', onMessage)
      window.removeEventListener('selectionchange', onSelection, { capture: true })
    },
  }
})
