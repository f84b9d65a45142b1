import type { Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { insertWords } from './insertPasted'
import { linesIn } from './linesIn'

/** What was inserted since CodeMirror last read the page. */
let inserted = ''

/**
 * Types the text itself if it replaces or contains several lines, as dictation and text shortcuts do. Otherwise the
 * browser would rearrange the lines on the page, and CodeMirror would read the whole page back. It then loses
 * formatting, and the line break after each table and after the lines that are scrolled out of sight.
 */
export const typeLines: Extension = [
  EditorView.domEventHandlers({
    beforeinput(event, view) {
      const { state, contentDOM } = view
      // With the EditContext API, the browser doesn't change the DOM.
      const { editContext } = contentDOM as { editContext?: EventTarget | null }
      const text = event.data ?? event.dataTransfer?.getData('text/plain')
      const isTyped = ['insertText', 'insertReplacementText'].includes(event.inputType)
      if (!isTyped || !text || editContext) return false
      if (text.includes('\n')) {
        selectReplaced(view, event)
        insertWords(view, text)
        return true
      }
      if (linesIn(state, state.selection.main).length === 1) return false
      view.dispatch({
        ...state.replaceSelection(text),
        scrollIntoView: true,
        userEvent: 'input.type',
      })
      return true
    },
    // Browser extensions insert text without a "beforeinput" event. Each line and each line break is a separate event.
    input({ inputType, data }) {
      if (inputType === 'insertText') inserted += data ?? '\n'
      queueMicrotask(() => {
        inserted = ''
      })
      return false
    },
  }),
  EditorView.inputHandler.of((view) => {
    if (!inserted.includes('\n')) return false
    insertWords(view, inserted)
    return true
  }),
]

/** Selects the abbreviation that a text shortcut replaces. */
function selectReplaced(view: EditorView, event: InputEvent): void {
  const [range] = event.getTargetRanges()
  if (!range || range.collapsed || !view.state.selection.main.empty) return
  const anchor = view.posAtDOM(range.startContainer, range.startOffset)
  view.dispatch({ selection: { anchor, head: view.posAtDOM(range.endContainer, range.endOffset) } })
}
