import { defaultKeymap } from '@codemirror/commands'
import { EditorState, type Extension } from '@codemirror/state'
import { EditorView, keymap, placeholder } from '@codemirror/view'
import type { OpenOptions } from '@fendles/core/editor-messages/phoneMessages'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import type * as Y from 'yjs'

type Options = {
  title: Y.Text
  date: HTMLElement
  head: NonNullable<OpenOptions['head']>
  extensions: Extension
  onLeaveDownwards(): void
  onEnterKey(): void
}

/** The note's title and date, which scroll with the text. */
export function noteHead({ title, date, head, extensions, onLeaveDownwards, onEnterKey }: Options) {
  const enter = () => {
    onEnterKey()
    return true
  }
  const view = new EditorView({
    doc: title.toString(),
    extensions: [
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
      placeholder(head.titlePlaceholder),
      keymap.of([
        // Shift+Enter and Ctrl+Enter do the same as Enter, because a title has no line breaks.
        { key: 'Enter', run: enter, shift: enter },
        { key: 'Mod-Enter', run: enter },
        {
          key: 'ArrowDown',
          run(view) {
            if (!view.state.selection.main.empty || !isOnLastLine(view)) return false
            onLeaveDownwards()
            return true
          },
        },
        ...defaultKeymap,
      ]),
      extensions,
    ],
  })
  date.textContent = head.dateLine
  const dom = document.createElement('header')
  dom.append(view.dom, date)
  return { dom, view }
}

function isOnLastLine(view: EditorView): boolean {
  const { main } = view.state.selection
  return view.moveVertically(main, true).head === main.head || main.head === view.state.doc.length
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
