import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { checklistBoxesByCharOf } from './checklistBoxes'
import { checklistRecordOf, packChecklistRecord, unpackChecklistRecord } from './checklistRecord'
import { lineCharsOf, parseCharKey } from './lineChars'
import { replacedLines } from './replacedLines'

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
  const record = checklistRecordOf(body, 'Plans')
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
  expect(unpackChecklistRecord(JSON.parse(JSON.stringify(packChecklistRecord(record))))).toEqual(
    record,
  )
  expect(unpackChecklistRecord({ t: 1, l: [], s: [] })).toBeNull()
  expect(unpackChecklistRecord({ t: '', l: [['1:2', 'a', 2, -1]], s: [] })?.lines).toEqual([
    { char: '1:2', words: 'a', ticked: false, list: null },
  ])
})

test.each<[string, (body: Y.Text) => void, { from: string; to: string }[]]>([
  [
    'a line that was deleted, typed again and ticked',
    (body) => {
      body.delete(13, 6)
      body.insert(13, '[x] b\n')
    },
    [{ from: '1:13', to: '1:24' }],
  ],
  [
    'no line that was typed again elsewhere',
    (body) => {
      body.insert(24, '\n[ ] b')
      body.delete(13, 6)
    },
    [],
  ],
])('recognizes %s', (_change, edit, expected) => {
  const body = noteBody('# Trip\n[ ] a\n[ ] b\n[ ] c')
  const before = checklistRecordOf(body, 'Plans')
  edit(body)
  const after = checklistRecordOf(body, 'Plans')
  expect(replacedLines(before, after, holdsIn(body))).toEqual(expected)
  expect(replacedLines(before, after, () => false)).toEqual([])
})
