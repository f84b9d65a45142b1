import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { checklistBoxesByCharOf } from './checklistBoxes'
import { checklistLinesOf, packChecklistLines, unpackChecklistLines } from './checklistRecord'
import { compareChecklistLines } from './compareChecklistLines'
import { lineCharsOf, parseCharKey } from './lineChars'

/** A note document typed by client 1, so its characters have the keys "1:0", "1:1", … */
function noteBody(text: string): Y.Text {
  const doc = new Y.Doc()
  doc.clientID = 1
  const body = doc.getText('body')
  body.insert(0, text)
  return body
}

function holdsIn(body: Y.Text) {
  const chars = lineCharsOf(body)
  return (key: string) => {
    const id = parseCharKey(key)
    return id !== null && chars.holds(id)
  }
}

test('keeps the ids of characters when other text changes, and remembers deleted ones', () => {
  const body = noteBody('abcd')
  body.insert(2, 'XY')
  body.insertEmbed(0, { image: 1 })
  body.delete(1, 1)
  const chars = lineCharsOf(body)
  expect([0, 1, 2, 4, 5, -1, 0.5].map((offset) => chars.idAt(offset)?.clock)).toEqual([
    undefined,
    1,
    4,
    2,
    3,
    undefined,
    undefined,
  ])
  expect([0, 6, 7].map((clock) => chars.holds({ client: 1, clock }))).toEqual([true, true, false])
  expect(chars.holds({ client: 2, clock: 0 })).toBe(false)
})

test('finds a document’s checkboxes in another text if the two differ only in ticks', () => {
  const body = noteBody('- [ ] a\n☐ b')
  const boxes = checklistBoxesByCharOf('- [x] a\n☑ b', body)
  expect(boxes && [...boxes]).toEqual([
    ['1:2', 3],
    ['1:8', 8],
  ])
  expect(boxes?.holds('1:4')).toBe(true)
  expect(boxes?.holds('nonsense')).toBe(false)
  expect(checklistBoxesByCharOf('- [ ] b\n☐ b', body)).toBeNull()
  expect(checklistBoxesByCharOf('- [ ] a\n☐ b ', body)).toBeNull()
})

test('reads the lists and lines of a note, and gets them back after packing', () => {
  const body = noteBody('- [ ] a\n# Trip\n- [x] b')
  const record = checklistLinesOf(body, 'Plans')
  expect(record).toEqual({
    title: 'Plans',
    lists: [
      { char: '1:2', heading: null, name: 'Plans' },
      { char: '1:8', heading: 'Trip', name: 'Trip' },
    ],
    lines: [
      { char: '1:2', words: 'a', ticked: false, list: '1:2' },
      { char: '1:17', words: 'b', ticked: true, list: '1:8' },
    ],
  })
  expect(unpackChecklistLines(JSON.parse(JSON.stringify(packChecklistLines(record))))).toEqual(
    record,
  )
  expect(unpackChecklistLines({ t: 1, l: [], s: [] })).toBeNull()
  expect(unpackChecklistLines({ t: '', l: [['1:2', 'a', 2, -1]], s: [] })?.lines).toEqual([
    { char: '1:2', words: 'a', ticked: false, list: null },
  ])
})

const UNCHANGED = {
  newLines: [],
  goneChars: [],
  unknownChars: [],
  ticked: [],
  reworded: [],
  replaced: [],
  listsChanged: false,
  titleOnly: false,
  same: true,
}

function changesAfter(edit: (body: Y.Text) => void, titleAfter = 'Plans') {
  const body = noteBody('# Trip\n[ ] a\n[ ] b\n[ ] c')
  const before = checklistLinesOf(body, 'Plans')
  edit(body)
  return compareChecklistLines(before, checklistLinesOf(body, titleAfter), holdsIn(body))
}

test.each<[string, (body: Y.Text) => void, object]>([
  ['no change', () => {}, {}],
  [
    'a changed heading',
    (body) => body.insert(6, ' to Rome\nMore'),
    { listsChanged: true, same: false },
  ],
  [
    'a tick',
    (body) => {
      body.delete(8, 1)
      body.insert(8, 'x')
    },
    { ticked: ['1:7'], same: false },
  ],
  [
    'a reworded line',
    (body) => body.insert(12, ' few'),
    { reworded: [{ char: '1:7', from: 'a', to: 'a few' }], same: false },
  ],
  [
    'a line deleted, typed again and ticked',
    (body) => {
      body.delete(13, 6)
      body.insert(13, '[x] b\n')
    },
    {
      newLines: ['1:24'],
      goneChars: ['1:13'],
      ticked: ['1:24'],
      replaced: [{ from: '1:13', to: '1:24' }],
      same: false,
    },
  ],
  [
    'a line deleted and typed again elsewhere',
    (body) => {
      body.insert(24, '\n[ ] b')
      body.delete(13, 6)
    },
    { newLines: ['1:25'], goneChars: ['1:13'], same: false },
  ],
])('detects %s', (_change, edit, expected) => {
  expect(changesAfter(edit)).toEqual({ ...UNCHANGED, ...expected })
})

test('reports a new title only for lists that are named after it', () => {
  expect(changesAfter(() => {}, 'Other')).toEqual(UNCHANGED)
  const body = noteBody('[ ] a')
  const [before, after] = ['Old', 'New'].map((title) => checklistLinesOf(body, title))
  if (!before || !after) throw new Error('There should be two records.')
  const changes = compareChecklistLines(before, after, () => true)
  expect(changes).toEqual({ ...UNCHANGED, listsChanged: true, titleOnly: true, same: false })
})

test('reports a line that was never in the document as unknown, not gone', () => {
  const before = checklistLinesOf(noteBody('[ ] a\n[ ] b'))
  const after = checklistLinesOf(noteBody('[ ] a'))
  const changes = compareChecklistLines(before, after, () => false)
  expect(changes).toEqual({ ...UNCHANGED, unknownChars: ['1:6'] })
})
