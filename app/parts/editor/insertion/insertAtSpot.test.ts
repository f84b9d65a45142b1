import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { insertAtSpot, insertBelowFile, type TextSpot } from './insertAtSpot'

const picture = { id: 'p', kind: 'image' } as const
const PICTURE = '![](fendles://attachment/p)'

function noteOf(words: string, editable = true) {
  const doc = new Y.Doc()
  const body = doc.getText('body')
  body.insert(0, words)
  const spotAt = (at: number): TextSpot =>
    Y.relativePositionToJSON(Y.createRelativePositionFromTypeIndex(body, at))
  return { doc, body, spotAt, getSnapshot: () => ({ status: { editable } }) }
}

test('inserts a file where the caret was, whatever was typed since', () => {
  const note = noteOf('Sun Rain')
  const spot = note.spotAt(4)
  note.body.insert(0, 'Two days: ')
  const end = insertAtSpot(note, { spot, files: [picture] })
  expect(note.body.toString()).toBe(`Two days: Sun\n${PICTURE}\nRain`)
  expect(note.body.toString().slice(end ?? 0)).toBe('Rain')
})

test.each([
  ['in a note with text', 'Sun', 'Sun\n'],
  ['in an empty note', '', ''],
])('%s, inserts a second file between the first file and the caret', (_, words, before) => {
  const note = noteOf(words)
  const end = insertAtSpot(note, { spot: note.spotAt(words.length), files: [picture] })
  const caret = note.spotAt(end ?? 0)
  insertBelowFile(note, picture, { id: 'f', kind: 'file', caption: 'a_b' })
  note.body.insert(offsetIn(note.doc, caret), 'Rain')
  const files = `${PICTURE}\n[a_b](fendles://attachment/f)`
  expect(note.body.toString()).toBe(`${before}${files}\nRain`)
})

function offsetIn(doc: Y.Doc, spot: TextSpot): number {
  const position = Y.createRelativePositionFromJSON(spot)
  return Y.createAbsolutePositionFromRelativePosition(position, doc)?.index ?? -1
}

test('adds an empty line below a file that is inserted between two lines', () => {
  const note = noteOf('Sun\nRain')
  const end = insertAtSpot(note, { spot: note.spotAt(3), files: [picture] })
  note.body.insert(end ?? 0, 'Us')
  expect(note.body.toString()).toBe(`Sun\n${PICTURE}\nUs\nRain`)
})

test.each([
  ['lower', 1],
  ['higher', 1_000_000],
])(
  'doesn’t split a list item being typed if the app’s Yjs client id is %s than the editor’s',
  (_, clientId) => {
    const note = noteOf('- [ ] Shot: I took')
    note.doc.clientID = clientId
    const editor = new Y.Doc()
    // Yjs orders text inserted at the same position by client id, so test a lower and a higher one.
    editor.clientID = 1000
    Y.applyUpdate(editor, Y.encodeStateAsUpdate(note.doc))
    editor.getText('body').insert(note.body.length, ' this one')
    insertAtSpot(note, { spot: note.spotAt(12), files: [picture] })
    Y.applyUpdate(note.doc, Y.encodeStateAsUpdate(editor))
    expect(note.body.toString().split('\n')[0]).toBe('- [ ] Shot: I took this one')
  },
)

test('inserts files at the end if the note has no caret, and never into a read-only note', () => {
  const note = noteOf('Sun')
  expect(insertAtSpot(note, { spot: null, files: [] })).toBeNull()
  insertAtSpot(note, { spot: null, files: [picture] })
  expect(note.body.toString()).toBe(`Sun\n${PICTURE}\n`)
  const locked = noteOf('Sun', false)
  expect(insertAtSpot(locked, { spot: null, files: [picture] })).toBeNull()
  expect(locked.body.toString()).toBe('Sun')
})
