import { Prec } from '@codemirror/state'
import { EditorView } from '@codemirror/view'

/** CodeMirror's objects that receive key presses, and read what the browser has changed in the page. */
type Internals = {
  inputState: { pendingIOSKey?: PressedKey; flushIOSKey(): boolean }
  observer: { forceFlush(): void }
}

type PressedKey = { mods: { altKey: boolean } }

const FROM_KEY = /^(insertParagraph|insertLineBreak|deleteContent|deleteWord)/

/** The pressed key, while the keyboard corrects the word before it. */
let pressed: PressedKey | undefined

/**
 * Handles Enter, Backspace and Delete on iPhones before WebKit changes the page. CodeMirror would do so afterwards, when
 * the caret can be elsewhere and the selection gone. Handling `keydown` would be too early: the keyboard would no longer
 * know when to write capital letters, and Enter would discard the correction of the last word.
 */
export const iphoneKeys = Prec.high(
  EditorView.domEventHandlers({
    beforeinput({ inputType }, view) {
      const { inputState } = view as unknown as Internals
      pressed = undefined
      if (!inputState.pendingIOSKey) return false
      if (FROM_KEY.test(inputType)) {
        // If Backspace is held down, whole words are deleted after a moment.
        if (inputType.startsWith('deleteWord')) inputState.pendingIOSKey.mods.altKey = true
        inputState.flushIOSKey()
        return !inputState.pendingIOSKey
      }
      pressed = inputState.pendingIOSKey
      inputState.pendingIOSKey = undefined
      return false
    },
    input(_, view) {
      const { inputState, observer } = view as unknown as Internals
      if (!pressed) return false
      observer.forceFlush()
      inputState.pendingIOSKey = pressed
      pressed = undefined
      return false
    },
  }),
)
