import type { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'

/** CodeMirror's copy of the text around the caret, for keyboards on Android. */
type KeyboardText = {
  from: number
  to: number
  editContext: { text: string; selectionStart: number }
  pendingContextChange: object | null
  /**
   * The word that is being composed. It begins at `contextBase` in this copy and at `editorBase` in
   * the note. `drifted` is true once something else has changed the copied part of the note.
   */
  composing: { contextBase: number; editorBase: number; drifted: boolean } | null
  reset(state: EditorState): void
}

/**
 * Protects a word that is being composed while somebody else changes text near it. CodeMirror then
 * stops updating its `KeyboardText` until the word is finished, so it would remove each new letter
 * or overwrite the other person's text. This listener corrects the offsets in `KeyboardText`.
 */
export const keepComposedLetters = EditorView.updateListener.of(({ view, state }) => {
  const copy = keyboardTextOf(view)
  if (!copy?.composing?.drifted) {
    correctKeyboardText(view)
    return
  }
  const { text, selectionStart } = copy.editContext
  copy.pendingContextChange = null
  copy.to = copy.from + text.length
  copy.composing.editorBase =
    state.selection.main.head - selectionStart + copy.composing.contextBase
})

function keyboardTextOf(view: EditorView): KeyboardText | null {
  const { observer } = view as unknown as { observer?: { editContext?: KeyboardText | null } }
  return observer?.editContext ?? null
}

/**
 * CodeMirror's `KeyboardText` becomes wrong if a deletion also changes other text, such as the `**` around a bold word
 * or the numbers of a list. The next letters would then appear in the wrong place.
 */
export function correctKeyboardText(view: EditorView): void {
  const copy = keyboardTextOf(view)
  if (!copy || copy.composing) return
  if (copy.editContext.text !== view.state.sliceDoc(copy.from, copy.to)) copy.reset(view.state)
}
