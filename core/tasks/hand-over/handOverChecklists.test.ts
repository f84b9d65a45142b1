/*
 * Checks how the tasks of a note's checklists are handed over when its text changes. Each case
 * builds a note with one task per list and line, edits the text or the rows, runs the handover and
 * compares a readable outline. The rows and the stored checklist lines are taken before the edit,
 * while characters and content are read again after it, so the order build, edit, hand over
 * matters.
 */
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { anchorize } from '../blockAnchor'
import { boxCharOf } from '../checklistBoxes'
import { checklistLinesOf } from '../checklistRecord'
import { parseChecklists } from '../checklists'
import { charKey, lineCharsOf, parseCharKey } from '../lineChars'
import { handOverChecklists } from './handOverChecklists'
import type { HandOverRow } from './handOverRow'

/**
 * Defaults for an open, live row that nobody has touched. A case overrides just the fields it is
 * about.
 */
const PLAIN = {
  parentId: null,
  state: 'open',
  anchor: null,
  lineChar: null,
  gone: false,
  revivable: false,
  folded: false,
  heldByPerson: false,
  removedWithToDo: false,
  liveChildren: 0,
  values: {},
} as const

function row(id: string, values: Partial<HandOverRow> = {}): HandOverRow {
  return { ...PLAIN, id, name: id, ...values }
}

/** A note whose tasks are named like their lists and words, each known by its character. */
function noteWithTasks(text: string) {
  const doc = new Y.Doc()
  // Yjs picks a random client id otherwise. With a fixed one, the character at offset n of this
  // first insert has the key `1:n`, so cases can write keys such as '1:16' by hand.
  doc.clientID = 1
  const body = doc.getText('body')
  body.insert(0, text)
  const chars = lineCharsOf(body)
  const keyAt = (offset: number) => {
    const id = chars.idAt(offset)
    return id && charKey(id)
  }
  // Names and words double as row ids, which makes the expected outlines readable but needs them
  // to be unique within a text.
  const rows = parseChecklists(text).flatMap(({ heading, name, lines }) => {
    const lineRows = lines.map((line) => {
      const char = boxCharOf(text, line, chars)
      const anchor = anchorize(text, line.wordsStart, line.wordsEnd)
      return row(line.words, { parentId: name, anchor, lineChar: char && charKey(char) })
    })
    const anchor = heading && anchorize(text, heading.wordsStart, heading.wordsEnd)
    // A list with a heading is known by the heading's first character. One without a heading
    // borrows the character of its first line, or null if that has none.
    const lineChar = heading ? keyAt(heading.lineStart) : (lineRows[0]?.lineChar ?? null)
    // `liveChildren` has to equal the number of line rows: a list task that claims more live
    // subtasks than the rows show is not removed.
    return [row(name, { anchor, lineChar, liveChildren: lines.length }), ...lineRows]
  })
  return { body, rows, stored: checklistLinesOf(body) }
}

type Note = ReturnType<typeof noteWithTasks>

function handOver({ body, rows, stored }: Note) {
  // Read after the edit, since these must be the characters of the new text, while `stored` still
  // describes the old one.
  const chars = lineCharsOf(body)
  const isKnown = (key: string) => {
    const id = parseCharKey(key)
    return id !== null && chars.holds(id)
  }
  return handOverChecklists({
    content: body.toString(),
    title: null,
    chars,
    isKnown,
    stored,
    rows,
    scope: 'note',
  })
}

/** Each list with its task, then each line with its task. */
function outline(note: Note) {
  const { lists, removals } = handOver(note)
  const removed = removals.map((removal) =>
    removal.why === 'second_row'
      ? `${removal.id} into ${removal.into}`
      : `${removal.id} with its line`,
  )
  // A kept task prints its row id, with "again" if it was revived. Other decisions print their
  // kind, and a list without a decision prints "new".
  const tasks = lists.flatMap(({ list, task, lines }) => [
    `# ${list.name}: ${task?.kind === 'kept' ? `${task.row.id}${task.revive ? ' again' : ''}` : (task?.kind ?? 'new')}`,
    ...lines.map(({ entry, match, leftToPerson }) => {
      // A line without a match is "held" if a person's deletion is respected, and otherwise "new".
      const name = match && `${match.row.id}${match.how === 'revive' ? ' again' : ''}`
      return `${entry.line.words}: ${name ?? (leftToPerson ? 'held' : 'new')}`
    }),
  ])
  return [...tasks, ...removed]
}

/**
 * Offsets used by the edits below: Trip starts at 0, tent at 7, map at 16, Food at 24 and tea at
 * 31, and the length is 38.
 */
const TRIP = '# Trip\n[ ] tent\n[ ] map\n# Food\n[ ] tea'

test.each<[string, (body: Y.Text) => void, string[]]>([
  [
    'nothing changed',
    () => {},
    ['# Trip: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'words and a heading changed, a line is new',
    (body) => {
      // Typing inside a line leaves its first character in place, so "tea bags" still has the key
      // of "tea" although the words differ.
      body.insert(body.length, ' bags\n[ ] milk')
      body.insert(6, ' to Rome')
    },
    [
      '# Trip to Rome: Trip',
      'tent: tent',
      'map: map',
      '# Food: Food',
      'tea bags: tea',
      'milk: new',
    ],
  ],
  [
    'a line deleted and typed again',
    (body) => {
      // The retyped line looks the same but consists of new characters: the first text used up
      // `1:0` to `1:37`, so these begin at `1:38`. The old task must be found all the same.
      body.delete(7, 9)
      body.insert(7, '[ ] tent\n')
    },
    ['# Trip: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'a heading deleted and typed again',
    (body) => {
      body.delete(0, 7)
      body.insert(0, '# Trip\n')
    },
    ['# Trip: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'a second heading of the same name',
    (body) => body.insert(16, '# Trip\n'),
    ['# Trip: Trip', 'tent: tent', '# Trip: new', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'a line moved to another list',
    (body) => {
      // Cuts "[ ] map" with its line break and types it again under Food. The row stays the same
      // and only its list differs.
      body.delete(16, 8)
      body.insert(body.length, '\n[ ] map')
    },
    ['# Trip: Trip', 'tent: tent', '# Food: Food', 'tea: tea', 'map: map'],
  ],
  [
    'a list deleted with its lines',
    (body) => body.delete(24, 14),
    ['# Trip: Trip', 'tent: tent', 'map: map', 'tea with its line', 'Food with its line'],
  ],
  [
    'a heading deleted, its line now in the list above',
    (body) => body.delete(24, 7),
    ['# Trip: Trip', 'tent: tent', 'map: map', 'tea: tea', 'Food with its line'],
  ],
])('%s', (_case, edit, expected) => {
  const note = noteWithTasks(TRIP)
  edit(note.body)
  expect(outline(note)).toEqual(expected)
})

test('a list without a heading keeps its task when its first line goes', () => {
  const note = noteWithTasks('[ ] tent\n[ ] map')
  // Removes "[ ] tent" and its line break, and with it the character that the list's own task was
  // known by.
  note.body.delete(0, 9)
  expect(outline(note)).toEqual(['# Checklist: Checklist', 'map: map', 'tent with its line'])
})

test('a deleted task comes back with its line, unless the person deleted it', () => {
  const note = noteWithTasks('# Trip\n[ ] tent\n[ ] map')
  const change = (id: string, values: Partial<HandOverRow>) => {
    note.rows = note.rows.map((each) => (each.id === id ? { ...each, ...values } : each))
  }
  // The document never held `1:999` or `1:998`, so neither row can match by key and both are found
  // by their words.
  change('tent', { gone: true, revivable: true, lineChar: '1:999' })
  change('map', { gone: true, heldByPerson: true, lineChar: '1:998' })
  expect(outline(note)).toEqual(['# Trip: Trip', 'tent: tent again', 'map: held'])
  // A held row isn't revived, but it still learns the character of the retyped line, which starts
  // at offset 16. The next handover can then find it by key.
  expect(handOver(note).keyChanges).toContainEqual({ id: 'map', lineChar: '1:16' })
})

test('the nearest of several tasks with the same words is taken, the first on a tie', () => {
  const note = noteWithTasks('# Trip\n[ ] tent')
  // The words of the line start at 11, so "far" is 19 away and "a" and "b" are both 10 away.
  // Sorting is stable, so "a" wins by coming first in the rows. The different days keep the other
  // rows from being folded into it.
  const at = (anchorStart: number) => ({
    parentId: 'Trip',
    anchor: { ...anchorize('tent', 0, 4), anchorStart },
    values: { dueOn: `2026-10-${anchorStart}` },
  })
  note.rows = [
    row('Trip', { lineChar: '1:0' }),
    row('far', at(30)),
    row('a', at(21)),
    row('b', at(1)),
  ]
  expect(outline(note)).toEqual(['# Trip: Trip', 'tent: a'])
})

test.each([
  ['hands over its day', null, { dueOn: '2026-10-01' }],
  ['stays when both have another day', '2026-10-02', undefined],
])('a second task for one list %s', (_case, dueOn, handedOver) => {
  const note = noteWithTasks('# Trip\n[ ] tent\n[ ] map')
  note.rows = note.rows.map((each) => {
    if (each.id === 'Trip') return { ...each, values: { dueOn } }
    // Puts "map" under the second list task, as if another device had made that task, so both list
    // tasks have a subtask in the same list.
    return each.id === 'map' ? { ...each, parentId: 'phone' } : each
  })
  const anchor = anchorize('# Trip', 2, 6)
  // This row has no `lineChar`, so it can't be removed for a lost line. If it goes, it is by being
  // folded into "Trip".
  note.rows.push(row('phone', { name: 'Trip', anchor, values: { dueOn: '2026-10-01' } }))
  const { lists, removals } = handOver(note)
  expect(lists[0]?.task).toMatchObject({ kind: 'kept', row: { id: 'Trip' } })
  const folded = {
    why: 'second_row',
    id: 'phone',
    into: 'Trip',
    isTask: true,
    handOver: handedOver,
  }
  // With no day on "Trip", the other day moves over and "phone" is removed. With 2026-10-02
  // against 2026-10-01 nothing is folded, and both rows stay.
  expect(removals).toEqual(handedOver ? [folded] : [])
})
