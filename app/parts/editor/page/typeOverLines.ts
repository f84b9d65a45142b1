import { EditorView } from '@codemirror/view'
import { linesIn } from './linesIn'

/**
 * Replaces a selection of several lines with the typed text. Otherwise the browser would join the lines in the DOM, and
 * CodeMirror could lose formatting and tables when it reads the note back from there.
 */
export const typeOverLines = EditorView.domEventHandlers({
  beforeinput({ inputType, data }, view) {
    const { state, contentDOM } = view
    // With the EditContext API, the browser doesn't change the DOM.
    const { editContext } = contentDOM as { editContext?: EventTarget | null }
    const isWithinLine = linesIn(state, state.selection.main).length === 1
    if (inputType !== 'insertText' || !data || isWithinLine || editContext) return false
    view.dispatch({
      ...state.replaceSelection(data),
      scrollIntoView: true,
      userEvent: 'input.type',
    })
    return true
  },
})
