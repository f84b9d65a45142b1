import { type Extension, Prec } from '@codemirror/state'
import { EditorView, keymap } from '@codemirror/view'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'

/** If the app's link sheet hasn't taken the focus by then, typed letters go into the note again. */
const MAX_OPENING_MS = 1000

/** Ctrl+K opens the app's link sheet. What is typed or pasted before its field has the focus is sent there. */
export function askForLink(send: (message: PageMessage) => void): Extension {
  let openingUntil = 0
  const isOpening = () => Date.now() <= openingUntil
  return [
    Prec.highest(
      EditorView.domEventHandlers({
        // Enter and Backspace would delete the selected words.
        keydown: ({ key }) => key.length > 1 && isOpening(),
        paste({ clipboardData }) {
          if (!isOpening()) return false
          send({ type: 'link-typed', text: clipboardData?.getData('text/plain').trim() ?? '' })
          return true
        },
      }),
    ),
    keymap.of([
      {
        key: 'Mod-k',
        run() {
          openingUntil = Date.now() + MAX_OPENING_MS
          send({ type: 'link-ask' })
          return true
        },
      },
    ]),
    EditorView.inputHandler.of((_view, _from, _to, text) => {
      if (!isOpening()) return false
      send({ type: 'link-typed', text })
      return true
    }),
    EditorView.domEventObservers({
      blur() {
        openingUntil = 0
      },
    }),
  ]
}
