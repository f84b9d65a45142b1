import { EditorState, type Extension } from '@codemirror/state'
import { EditorView, keymap, placeholder } from '@codemirror/view'
import type { OpenOptions } from '@fendles/core/editor-messages/phoneMessages'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import type * as Y from 'yjs'
import { baseKeys } from './baseKeys'
import { pasteInto } from './clipboard/paste'
import { followPage } from './composing'
import { goIntoTable } from './tables/tableWidget'
import { deleteEmoji } from './writingKeys'

type Options = NonNullable<OpenOptions['head']> & {
  title: Y.Text
  /** The editor of the note's text, below the title. */
  body: EditorView
  extensions: Extension
}

/** A copied title can be on two lines. */
const MAX_PASTED_LINES = 2

/** The note's title and date, which scroll with the text. */
export function noteHead({ title, body, extensions, titlePlaceholder, dateLine }: Options) {
  /** Enter in the title leads to an empty first line, which it adds if there is none. */
  const enter = () => {
    const { doc, readOnly } = body.state
    if (!readOnly && doc.line(1).text.trim()) {
      body.dispatch({ changes: { from: 0, insert: '\n' }, userEvent: 'input' })
    }
    goToFirstLine(body)
    return true
  }
  /** A title is one line, so longer texts go below it. */
  const paste = (event: ClipboardEvent) => {
    const { clipboardData } = event
    const lines = clipboardData?.getData('text/plain').trim().split('\n') ?? []
    if (lines.length <= MAX_PASTED_LINES || body.state.readOnly) return false
    event.preventDefault()
    enter()
    pasteInto(body, clipboardData)
    return true
  }
  const view = new EditorView({
    doc: title.toString(),
    extensions: [
      EditorView.domEventHandlers({ paste }),
      EditorState.lineSeparator.of('\n'),
      EditorView.clipboardInputFilter.of((text) =>
        textFromElsewhere(text)
          .replace(/^\s*\n|\n\s*$/g, '')
          .replace(/\s*\n\s*/g, ' '),
      ),
      EditorView.lineWrapping,
      EditorView.perLineTextDirection.of(true),
      EditorView.contentAttributes.of({
        dir: 'auto',
        spellcheck: 'true',
        autocapitalize: 'sentences',
        enterkeyhint: 'next',
        'aria-label': 'Title',
      }),
      placeholder(titlePlaceholder),
      keymap.of([
        // Shift+Enter and Ctrl+Enter do the same as Enter, because a title has no line breaks.
        { key: 'Enter', run: enter, shift: enter },
        { key: 'Mod-Enter', run: enter },
        { key: 'Backspace', run: deleteEmoji },
        {
          key: 'ArrowDown',
          run(view) {
            if (!view.state.selection.main.empty || !isOnLastLine(view)) return false
            goToFirstLine(body)
            return true
          },
        },
        ...baseKeys,
      ]),
      extensions,
    ],
  })
  followPage(view)
  const date = document.createElement('p')
  date.textContent = dateLine
  const dom = document.createElement('header')
  dom.append(view.dom, date)
  // Otherwise a click on the date or beside it takes the focus from the text, and the next letters are lost.
  dom.addEventListener('mousedown', (event) => {
    if (event.target === date || event.target === dom) event.preventDefault()
  })
  body.scrollDOM.prepend(dom)
  return { title: view, date }
}

function goToFirstLine(body: EditorView): void {
  if (goIntoTable(body, 0, { row: 'first', column: 'first' })) return
  body.dispatch({ selection: { anchor: 0 } })
  body.focus()
}

/** Compares positions on the screen, because a long title has several lines without having line breaks. */
function isOnLastLine(view: EditorView): boolean {
  const { head, assoc } = view.state.selection.main
  const caret = view.coordsAtPos(head, assoc || 1)
  const end = view.coordsAtPos(view.state.doc.length)
  return !caret || !end || (caret.top + caret.bottom) / 2 > end.top
}

/** Moves the caret from the first line of the text to the title. */
export function leaveUpwards(goUp: () => void): Extension {
  const goFromStart = ({ state }: EditorView) => {
    const { main } = state.selection
    if (!main.empty || main.head > 0) return false
    goUp()
    return true
  }
  return keymap.of([
    { key: 'Backspace', run: goFromStart },
    { key: 'ArrowLeft', run: goFromStart },
    // If the title is hidden, Shift+Tab says how to leave the text (`writingKeys.ts`).
    { key: 'Shift-Tab', run: (view) => goFromStart(view) && !view.hasFocus },
    {
      key: 'ArrowUp',
      run(view) {
        const { main } = view.state.selection
        const isOnFirstLine = main.empty && view.moveVertically(main, false).head === 0
        const first = view.coordsAtPos(0)
        const caret = view.coordsAtPos(main.head)
        if (!isOnFirstLine || !first || !caret || caret.top >= first.bottom) return false
        goUp()
        return true
      },
    },
  ])
}
