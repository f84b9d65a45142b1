import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { type AccountId, idFrom } from '../ids/recordId'
import { changeMarks, type WriterActions } from './changeMarks'
import { SERVER_CLIENT_IDS } from './writerIds'

const [nora, elias, tom] = ['nora', 'elias', 'tom'].map((name) => idFrom<AccountId>(name)) as [
  AccountId,
  AccountId,
  AccountId,
]

const OLD_TEXT = 'milk\noats\n1. soap'

function changeNote(change: (body: Y.Text) => void) {
  const document = new Y.Doc()
  document.getText('title').insert(0, 'List')
  document.getText('body').insert(0, OLD_TEXT)
  const lastSeen = Y.encodeStateAsUpdate(document)
  const theirs = new Y.Doc()
  Y.applyUpdate(theirs, lastSeen)
  const before = Y.encodeStateVector(theirs)
  change(theirs.getText('body'))
  const update = Y.encodeStateAsUpdate(theirs, before)
  const opened = new Y.Doc()
  Y.applyUpdate(opened, lastSeen)
  Y.applyUpdate(opened, update)
  const actions = { writerIds: [theirs.clientID], removed: update }
  return { lastSeen, opened, actions }
}

const replace = (from: string, to: string) => (body: Y.Text) => {
  const at = body.toString().indexOf(from)
  body.delete(at, from.length)
  body.insert(at, to)
}

test.each<[string, (body: Y.Text) => void, object]>([
  [
    'a line with an added word',
    replace('oats', 'rolled oats'),
    { lines: [{ line: 1, isNew: false }] },
  ],
  ['a line with deleted letters', replace('ats', ''), { lines: [{ line: 1, isNew: false }] }],
  [
    'a line with a replaced word',
    replace('oats', 'tea'),
    { lines: [{ line: 1, isNew: false }], removedLines: 0 },
  ],
  ['an added line', (body) => body.insert(10, 'tea\n'), { lines: [{ line: 2, isNew: true }] }],
  [
    'a line added at the end',
    (body) => body.insert(17, '\ntea'),
    { lines: [{ line: 3, isNew: true }] },
  ],
  [
    'an added item, but not the new number below',
    replace('1. ', '1. tea\n2. '),
    { lines: [{ line: 2, isNew: true }] },
  ],
  [
    'a line written after the server added a line break',
    (body) => {
      const { doc } = body
      if (!doc) return
      const { clientID } = doc
      doc.clientID = SERVER_CLIENT_IDS.split
      body.insert(17, '\n- ')
      doc.clientID = clientID
      body.insert(20, 'tea')
    },
    { lines: [{ line: 3, isNew: true }] },
  ],
  ['a deleted line', replace('oats\n', ''), { lines: [], removedLines: 1, removedBy: [elias] }],
  ['a deleted last line', replace('\n1. soap', ''), { lines: [], removedLines: 1 }],
  ['nothing if nothing changed', () => {}, { lines: [], removedLines: 0, removedBy: [] }],
  [
    'nothing if text was typed and deleted again',
    (body) => {
      body.insert(0, 'tea')
      body.delete(0, 3)
    },
    { lines: [], removedLines: 0 },
  ],
])('marks %s', (_change, change, expected) => {
  const { lastSeen, opened, actions } = changeNote(change)
  const writers = [{ userId: elias, ...actions }]
  const marks = changeMarks(opened, { lastSeen, me: tom, owner: nora, writers })
  expect(marks).toMatchObject(expected)
  expect(marks?.lines.flatMap(({ by }) => by).every((by) => by === elias)).toBe(true)
  // A person's own changes aren't marked.
  const marksForWriter = changeMarks(opened, { lastSeen, me: elias, owner: nora, writers })
  expect(marksForWriter).toEqual({ lines: [], removedLines: 0, removedBy: [], titleBy: [] })
})

test.each(['Shopping list', ''])('marks a title that was changed to “%s”', (title) => {
  const { lastSeen, opened, actions } = changeNote((body) => {
    const text = body.doc?.getText('title')
    text?.delete(0, text.length)
    text?.insert(0, title)
  })
  const writers = [{ userId: elias, ...actions }]
  const marks = changeMarks(opened, { lastSeen, me: tom, owner: nora, writers })
  expect(marks).toEqual({ lines: [], removedLines: 0, removedBy: [], titleBy: [elias] })
})

test('attributes changes by unknown writers to the note’s owner', () => {
  const { lastSeen, opened } = changeNote(replace('oats\n', 'tea and '))
  const writers: WriterActions[] = []
  expect(changeMarks(opened, { lastSeen, me: tom, owner: nora, writers })).toMatchObject({
    lines: [{ line: 1, by: [nora] }],
    removedBy: [nora],
  })
})

test('shows no marks if the earlier state can’t be read', () => {
  const lastSeen = new Uint8Array([1, 2, 3])
  expect(changeMarks(new Y.Doc(), { lastSeen, me: tom, owner: nora, writers: [] })).toBeNull()
})
