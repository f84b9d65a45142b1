import type { EditorState } from '@codemirror/state'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { selectedMarkdown } from './clipboard/copying'
import { insertFromNote } from './clipboard/insertPasted'
import { runFormat } from './formatCommands'
import { createNoteHistories, FROM_APP } from './noteHistories'
import { styledPartsBetween } from './styledParts'
import { charactersSeen, openNote } from './testNote'

// To search for rare faults, set more rounds and other seeds.
const { FENDLES_EDITS_ROUNDS: ROUNDS = 300, FENDLES_EDITS_SEED: SEED = 1 } = process.env

const LINES = [
  'On 3. Mai we',
  'in 1974. And',
  'No # 3 left',
  'is > 5 or',
  'at - 5 kg now',
  'a * b + c',
  '\\- a',
  '\\# b',
  'a **b c** d',
  '==a== [b](https://c.example) d',
  '**a b** `c d` [e@f.example](mailto:e@f.example)',
  '## a b',
  '- a\n- b c',
  '- a b\n  - c',
  '- [ ] a\n- [x] b',
  '> a b',
  '',
]

type Edit = (note: ReturnType<typeof openWithUndo>, select: (at: number) => number) => void

const EDITS: [string, Edit][] = [
  [
    'cutting and pasting',
    ({ view }, select) => {
      const { from, to } = view.state.selection.main
      const copied = selectedMarkdown(view.state, { from, to }).forNotes
      view.dispatch({ changes: { from, to }, userEvent: 'delete.cut' })
      select(from * 7 + to)
      insertFromNote(view, copied)
    },
  ],
  [
    'typing a letter',
    ({ view, put }, select) => {
      select(view.state.selection.main.head)
      put('Q')
    },
  ],
  [
    'pressing Enter',
    ({ view, press }, select) => {
      select(view.state.selection.main.head)
      press('Enter')
    },
  ],
  ['making words bold', ({ view }) => runFormat(view, 'mark.bold')],
  ['highlighting words', ({ view }) => runFormat(view, 'highlight.green')],
]

test.each(EDITS)('%s keeps all other letters, and can be undone', async (_what, edit) => {
  const lines = fc.array(fc.constantFrom(...LINES), { minLength: 1, maxLength: 3 })
  await fc.assert(
    fc.property(lines, fc.nat(60), fc.nat(60), (texts, start, end) => {
      const note = openWithUndo(texts.join('\n\n'))
      const { view, undo, text } = note
      const select = (at: number) => {
        const anchor = at % (view.state.doc.length + 1)
        view.dispatch({ selection: { anchor }, userEvent: 'select.pointer' })
        return view.state.selection.main.head
      }
      const places = [select(start), select(end)]
      const selection = { anchor: Math.min(...places), head: Math.max(...places) }
      view.dispatch({ selection })
      const [before, letters] = [text(), lettersSeen(view.state)]
      edit(note, select)
      expect({ before, selection, text: text(), letters: lettersSeen(view.state) }).toMatchObject({
        letters,
      })
      undo()
      expect(text()).toBe(before)
    }),
    { seed: Number(SEED), numRuns: Number(ROUNDS) },
  )
})

/** All visible letters and signs but the typed "Q", in alphabetical order. */
function lettersSeen(state: EditorState): string {
  const { length } = state.doc
  const parts = styledPartsBetween(state, { from: 0, to: length })
  const characters = charactersSeen(state.doc.toString(), parts, 0, length)
  return characters
    .map((character) => character.charAt(0).trim())
    .filter((character) => character !== 'Q')
    .sort()
    .join('')
}

function openWithUndo(markdown: string) {
  const stored = new Y.Doc()
  stored.getText('body').insert(0, markdown)
  const { document, undo } = createNoteHistories().open('note', Y.encodeStateAsUpdate(stored))
  undo.captureTimeout = Number.POSITIVE_INFINITY
  const body = document.getText('body')
  const note = openNote(`|${markdown}`, ({ changes }) =>
    document.transact(() => {
      changes.iterChanges((from, to, start, _end, insert) => {
        body.delete(start, to - from)
        body.insert(start, `${insert}`)
      })
    }, FROM_APP),
  )
  return { ...note, text: () => body.toString(), undo: () => undo.undo() }
}
