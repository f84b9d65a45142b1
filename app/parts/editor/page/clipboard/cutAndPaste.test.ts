import type { EditorState } from '@codemirror/state'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { createNoteHistories, FROM_APP } from '../noteHistories'
import { styledPartsBetween } from '../styledParts'
import { charactersSeen, openNote } from '../testNote'
import { selectedMarkdown } from './copying'
import { insertFromNote } from './insertPasted'

// To search for rare faults, set more rounds and other seeds.
const { FENDLES_PASTING_ROUNDS: ROUNDS = 500, FENDLES_PASTING_SEED: SEED = 1 } = process.env

const LINES = [
  'On 3. Mai we',
  'in 1974. And',
  'No # 3 left',
  'is > 5 or',
  'at - 5 °C now',
  'a * b + c',
  '\\- a',
  '\\# b',
  'a **b c** d',
  '==a== [b](https://c.example) d',
  '## a b',
  '- a\n- b c',
  '- [ ] a\n- [x] b',
  '> a b',
  '',
]

test('cutting and pasting loses no letters and adds none, and can be undone', async () => {
  const lines = fc.array(fc.constantFrom(...LINES), { minLength: 1, maxLength: 3 })
  const place = fc.nat(60)
  await fc.assert(
    fc.property(lines, place, place, place, (texts, start, end, target) => {
      const { view, undo, text } = openWithUndo(texts.join('\n\n'))
      const before = text()
      const select = (at: number) => {
        const anchor = at % (view.state.doc.length + 1)
        view.dispatch({ selection: { anchor }, userEvent: 'select.pointer' })
        return view.state.selection.main.head
      }
      const [anchor, head] = [select(start), select(end)]
      const [from, to] = [Math.min(anchor, head), Math.max(anchor, head)]
      const letters = lettersSeen(view.state)
      view.dispatch({ selection: { anchor: from, head: to } })
      const copied = selectedMarkdown(view.state, { from, to }).forNotes
      view.dispatch({ changes: { from, to }, userEvent: 'delete.cut' })
      select(target)
      insertFromNote(view, copied)
      expect({ after: lettersSeen(view.state), copied, text: text() }).toMatchObject({
        after: letters,
      })
      undo()
      expect(text()).toBe(before)
    }),
    { seed: Number(SEED), numRuns: Number(ROUNDS) },
  )
})

/** All visible letters and signs, in alphabetical order. */
function lettersSeen(state: EditorState): string {
  const { length } = state.doc
  const parts = styledPartsBetween(state, { from: 0, to: length })
  const characters = charactersSeen(state.doc.toString(), parts, 0, length)
  return characters
    .map((character) => character.charAt(0).trim())
    .sort()
    .join('')
}

function openWithUndo(markdown: string) {
  const stored = new Y.Doc()
  stored.getText('body').insert(0, markdown)
  const { document, undo } = createNoteHistories().open('note', Y.encodeStateAsUpdate(stored))
  undo.captureTimeout = Number.POSITIVE_INFINITY
  const body = document.getText('body')
  const { view } = openNote(`|${markdown}`, ({ changes }) =>
    document.transact(() => {
      changes.iterChanges((from, to, start, _end, insert) => {
        body.delete(start, to - from)
        body.insert(start, `${insert}`)
      })
    }, FROM_APP),
  )
  return { view, text: () => body.toString(), undo: () => undo.undo() }
}
