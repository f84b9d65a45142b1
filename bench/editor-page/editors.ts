import { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { yCollab } from 'y-codemirror.next'
import * as Y from 'yjs'
import { createNoteHistories } from '../../app/parts/editor/page/noteHistories'
import { createOpenedNote } from '../../app/parts/editor/page/openedNote'
import { initialNoteState } from '../../core/note-document/initialNoteState'
import { base64OfBytes } from '../../core/values/base64'

/** Measures opening and typing in our editor and in bare CodeMirror, for `bench/editor.ts`. */
export type EditorTimes = typeof editors

type Editor = { close(): void }

const editors = { ours: timesOf(openOurs), bare: timesOf(openBare) }
Object.assign(globalThis, { editors })

function timesOf(prepare: (text: string) => () => Editor) {
  return {
    open(text: string): number {
      const open = prepare(text)
      const started = performance.now()
      const editor = open()
      layOut()
      const time = performance.now() - started
      editor.close()
      return time
    },
    async type(text: string, keys: number): Promise<number[]> {
      const editor = prepare(text)()
      const content = document.querySelector<HTMLElement>('.cm-content')
      content?.focus()
      const times: number[] = []
      for (let key = 0; key < keys; key++) {
        await nextFrame()
        const started = performance.now()
        // As with a real key, the browser inserts the letter and the editor reacts to that.
        document.execCommand('insertText', false, 'a')
        await Promise.resolve()
        layOut()
        times.push(performance.now() - started)
      }
      editor.close()
      return times
    },
  }
}

function layOut(): number {
  return document.body.offsetHeight + (document.querySelector('.cm-line')?.clientHeight ?? 0)
}

function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
}

function openOurs(body: string) {
  const state = initialNoteState({ title: '', body })
  const message = {
    type: 'open',
    noteId: idFrom<NoteId>('n'),
    state: base64OfBytes(state),
    readOnly: false,
    textScale: 1,
  } as const
  return () => createOpenedNote(message, createNoteHistories().open('n', state), () => {})
}

/** The bare editor library with the same document, without any of our own code. */
function openBare(body: string) {
  const state = initialNoteState({ title: '', body })
  return () => {
    const note = new Y.Doc()
    Y.applyUpdate(note, state)
    const text = note.getText('body')
    const extensions = [EditorView.lineWrapping, yCollab(text, null)]
    const editor = EditorState.create({ doc: text.toString(), extensions })
    const view = new EditorView({ state: editor, parent: document.body })
    return { close: () => view.destroy() }
  }
}
