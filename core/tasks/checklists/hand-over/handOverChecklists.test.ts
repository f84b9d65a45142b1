import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../../ids/recordId'
import { anchorize } from '../../blockAnchor'
import { linesOf } from '../textLines'
import type { HandOverRow } from './handOverRow'
import { TestNote, testRow } from './testNote'

/** In the result, "tea bags: tea" is the line "tea bags" with the task created for "tea". */
function outline(note: TestNote) {
  const { lists, removals } = note.handOver()
  const removed = removals.map((removal) =>
    removal.why === 'second_row'
      ? `${removal.id} into ${removal.into}`
      : `${removal.id} with its line`,
  )
  const tasks = lists.flatMap(({ list, task, lines }) => [
    `# ${list.name}: ${task?.kind === 'kept' ? `${task.row.id}${task.revive ? ' again' : ''}` : (task?.kind ?? 'new')}`,
    ...lines.map(({ entry, match, leftToPerson }) => {
      const name = match && `${match.row.id}${match.how === 'revive' ? ' again' : ''}`
      return `${entry.line.words}: ${name ?? (leftToPerson ? 'no task' : 'new')}`
    }),
  ])
  return [...tasks, ...removed]
}

type Typing = [old: string, typed: string]

const TRIP = '# Trip\n[ ] tent\n[ ] map\n# Food\n[ ] tea'

test.each<[string, Typing[], string[]]>([
  ['no change', [], ['# Trip: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea: tea']],
  [
    'changing words and a heading, and adding a line',
    [
      ['tea', 'tea bags\n[ ] milk'],
      ['Trip', 'Rome'],
    ],
    ['# Rome: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea bags: tea', 'milk: new'],
  ],
  [
    'deleting a line and a heading and typing them again',
    [
      ['[ ] tent\n', '[ ] tent\n'],
      ['# Food\n', '# Food\n'],
    ],
    ['# Trip: Trip', 'tent: tent', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'adding a second heading with the same name',
    [['[ ] map', '# Trip\n[ ] map']],
    ['# Trip: Trip', 'tent: tent', '# Trip: new', 'map: map', '# Food: Food', 'tea: tea'],
  ],
  [
    'moving a line to another list',
    [
      ['[ ] map\n', ''],
      ['tea', 'tea\n[ ] map'],
    ],
    ['# Trip: Trip', 'tent: tent', '# Food: Food', 'tea: tea', 'map: map'],
  ],
  [
    'deleting a list with its lines',
    [['\n# Food\n[ ] tea', '']],
    ['# Trip: Trip', 'tent: tent', 'map: map', 'tea with its line', 'Food with its line'],
  ],
  [
    'deleting a heading, so that its line joins the list above',
    [['# Food\n', '']],
    ['# Trip: Trip', 'tent: tent', 'map: map', 'tea: tea', 'Food with its line'],
  ],
])('finds the task of each line and heading after %s', (_case, typings, expected) => {
  const note = new TestNote(TRIP)
  for (const [old, typed] of typings) note.replace(old, typed)
  expect(outline(note)).toEqual(expected)
})

test('restores the task of a deleted line that is typed again, even if someone else adds words to it', () => {
  const note = new TestNote(TRIP)
  note.replace('\n[ ] map', '')
  note.save()
  note.replace('tent', 'tent\n[ ] map')
  if (note.body.doc) note.body.doc.clientID = 2
  note.body.insert(note.text.indexOf('map') + 3, ' of Rome')
  expect(outline(note)).toContain('map of Rome: map again')
})

function setDays(note: TestNote) {
  for (const row of note.rows) row.values = { dueOn: row.values.dueOn ?? `${row.id}'s day` }
}

test.each<[string, Typing[], string[]]>([
  [
    'replacing a heading',
    [
      ['# Food', '#'],
      ['#\n[ ] tea', '[ ] tea'],
      ['[ ] tea', '#\n[ ] tea'],
      ['#\n[ ] tea', '# Drinks\n[ ] tea'],
    ],
    ["Trip: Trip's day", "tent: tent's day", "map: map's day", "Drinks: Food's day"],
  ],
  [
    'cutting and pasting a list',
    [
      ['# Trip\n[ ] tent\n[ ] map\n', ''],
      ['tea', 'tea\n# Trip\n[ ] tent\n[ ] map'],
    ],
    ["Trip: Trip's day", "tent: tent's day", "map: map's day", "Food: Food's day"],
  ],
  [
    'replacing the words of a line',
    [
      ['tent', ''],
      [' \n', ' torch\n'],
    ],
    ["Trip: Trip's day", "torch: tent's day", "map: map's day", "Food: Food's day"],
  ],
  [
    'joining a line to the empty one above',
    [
      ['tent', ''],
      ['\n[ ] map', 'map'],
    ],
    ["Trip: Trip's day", "map: map's day", "Food: Food's day"],
  ],
])('keeps due dates if the note is saved after every step of %s', (_case, typings, expected) => {
  const note = new TestNote(TRIP)
  setDays(note)
  for (const [old, typed] of typings) {
    note.replace(old, typed)
    note.save()
  }
  const live = note.rows.filter(({ gone }) => !gone)
  expect(live.map(({ name, values }) => `${name}: ${values.dueOn}`)).toEqual([
    ...expected,
    "tea: tea's day",
  ])
})

test('keeps the task of a list without a heading when its first line is deleted', () => {
  const note = new TestNote('[ ] tent\n[ ] map')
  note.replace('[ ] tent\n', '')
  expect(outline(note)).toEqual(['# Checklist: Checklist', 'map: map', 'tent with its line'])
})

test('keeps the task of a heading that is moved above a list without a heading', () => {
  const note = new TestNote('[ ] tea\n# Trip\n[ ] tent')
  setDays(note)
  note.replace('# Trip\n', '')
  note.replace('[ ] tea', '# Trip\n[ ] tea')
  expect(outline(note)).toEqual(['# Trip: Trip', 'tea: tea', 'tent: tent'])
})

test('restores the task of a line that exists again, unless the person deleted the task itself', () => {
  const note = new TestNote('# Trip\n[ ] tent\n[ ] map')
  note.change('tent', { gone: true, deletedWithLine: true, lineChar: '1:999' })
  note.change('map', { gone: true, deletedWithoutLine: true, lineChar: '1:998' })
  expect(outline(note)).toEqual(['# Trip: Trip', 'tent: tent again', 'map: no task'])
  expect(note.handOver().keyChanges).toContainEqual({ id: 'map', lineChar: '1:16' })
})

test('chooses the nearest of several tasks with the same words, or the oldest if two are equally near', () => {
  const note = new TestNote('# Trip\n[ ] tent')
  const at = (anchorStart: number) => ({
    parentId: idFrom<ThingId>('Trip'),
    anchor: { ...anchorize('tent', 0, 4), anchorStart },
    values: { dueOn: `2026-10-${anchorStart}` },
  })
  note.rows = [
    testRow('Trip', { lineChar: '1:0' }),
    testRow('far', at(30)),
    testRow('older', at(21)),
    testRow('newer', at(1)),
  ]
  expect(outline(note)).toEqual(['# Trip: Trip', 'tent: older'])
})

test('finds the task of a reworded line even if the task doesn’t store which line it belongs to', () => {
  const note = new TestNote(TRIP)
  note.change('tent', { lineChar: null })
  note.change('tea', { lineChar: null })
  note.replace('tent', 'torch')
  note.replace('\n[ ] tea', '')
  expect(outline(note)).toEqual([
    '# Trip: Trip',
    'torch: tent',
    'map: map',
    'tea with its line',
    'Food with its line',
  ])
})

test('merges a second task for a line into the first, unless their due dates differ', () => {
  const second = (dueOn: string | null): Partial<HandOverRow> => ({
    parentId: idFrom('Trip'),
    name: 'tent',
    anchor: anchorize(TRIP, 11, 15),
    values: { dueOn },
  })
  const note = new TestNote(TRIP)
  note.change('tent', { values: { dueOn: '2026-10-01' } })
  note.rows.push(testRow('same', second('2026-10-01')), testRow('other', second('2026-10-02')))
  expect(note.save().removals).toEqual([{ why: 'second_row', id: 'same', into: 'tent' }])
  note.replace('tent', 'tents')
  expect(note.save().removals).toEqual([])
  note.replace('[ ] tents\n', '')
  note.replace('[ ] tea', '[ ] tea\n[ ] tents')
  expect(note.save().removals).toEqual([])
  note.replace('\n[ ] tents', '')
  expect(note.save().removals.map(({ id }) => id)).toEqual(['tent', 'other'])
})

test('restores the task with a due date if two tasks were deleted with their line', () => {
  const note = new TestNote(TRIP)
  const second = { ...note.row('tent'), values: { dueOn: '2026-10-01' } }
  note.rows.push(testRow('dated', { ...second, id: idFrom('dated') }))
  note.replace('[ ] tent\n', '')
  note.save()
  note.replace('[ ] tea', '[ ] tea\n[ ] tent')
  expect(outline(note)).toContain('tent: dated again')
})

test.each([
  [
    'merges a second task for the same list into the first, which takes over its due date',
    null,
    { dueOn: '2026-10-01' },
  ],
  ['keeps a second task for the same list if their due dates differ', '2026-10-02', undefined],
])('%s', (_case, dueOn, handedOver) => {
  const note = new TestNote('# Trip\n[ ] tent\n[ ] map')
  note.change('Trip', { values: { dueOn } })
  note.change('map', { parentId: idFrom('phone') })
  const anchor = anchorize('# Trip', 2, 6)
  note.rows.push(testRow('phone', { name: 'Trip', anchor, values: { dueOn: '2026-10-01' } }))
  const { lists, removals } = note.handOver()
  expect(lists[0]?.task).toMatchObject({ kind: 'kept', row: { id: 'Trip' } })
  const merged = {
    why: 'second_row',
    id: 'phone',
    into: 'Trip',
    handOver: handedOver,
  }
  expect(removals).toEqual(handedOver ? [merged] : [])
})

type Edit = { from: number; count: number; to: number; put: string; savesBetween: boolean }

const CUT = 'the lines that were cut'

const edit: fc.Arbitrary<Edit> = fc.record({
  from: fc.nat(40),
  count: fc.nat(3),
  to: fc.nat(40),
  put: fc.constantFrom(CUT, '', '# Trip\n', '# Food\n', 'Words\n', '[ ] tea\n', '[ ] map\n'),
  savesBetween: fc.boolean(),
})

function cutAndPut(note: TestNote, { from, count, to, put, savesBetween }: Edit) {
  const lineStart = (line: number) => linesOf(note.text).at(line)?.start ?? 0
  const cut = linesOf(note.text).slice(from, from + count)
  const start = cut[0]?.start ?? 0
  const taken = cut.map(({ text }) => `${text}\n`).join('')
  note.body.delete(start, Math.min(taken.length, note.text.length - start))
  if (savesBetween) saveAndCheck(note)
  note.body.insert(lineStart(to), put === CUT ? taken : put)
  saveAndCheck(note)
}

function saveAndCheck(note: TestNote) {
  setDays(note)
  const before = structuredClone(note.rows)
  note.save()
  const liveIds = new Set(note.rows.filter(({ gone }) => !gone).map(({ id }) => id))

  // Each numbered line occurs once, so it must still have its original task and date.
  for (const [, id = ''] of note.text.matchAll(/^\[ \] (\w+ \d)$/gm)) {
    expect(note.row(id)).toMatchObject({ gone: false, values: { dueOn: `${id}'s day` } })
  }
  for (const { id, parentId, gone } of before) {
    const hasLines = before.some((row) => row.parentId === id && !row.gone && liveIds.has(row.id))
    if (parentId === null && !gone && hasLines) expect(liveIds).toContain(id)
  }
  const { removals, keyChanges } = note.handOver()
  expect({ removals, keyChanges }).toEqual({ removals: [], keyChanges: [] })
}

test('keeps tasks and their due dates through edits of a long note, as long as their lines exist', () => {
  const lists = ['Trip', 'Food', 'Work', 'Home'].map((name) => {
    const lines = [1, 2, 3, 4, 5, 6].map((n) => `[ ] ${name} ${n}\n`)
    return `# ${name}\n${lines.join('')}`
  })
  return fc.assert(
    fc.property(fc.array(edit, { minLength: 1, maxLength: 12 }), (edits) => {
      const note = new TestNote(`[ ] tea\n[ ] map\n\n${lists.join('')}`)
      for (const each of edits) cutAndPut(note, each)
    }),
    { seed: 7, numRuns: 40 },
  )
})
