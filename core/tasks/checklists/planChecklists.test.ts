import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { anchorize } from '../blockAnchor'
import { parseChecklists } from './checklists'
import type { ChecklistRow } from './matchChecklists'
import { planChecklists } from './planChecklists'

function row(id: string, values: Partial<ChecklistRow> = {}): ChecklistRow {
  return {
    id: idFrom(id),
    parentId: null,
    name: id,
    state: 'open',
    sortKey: null,
    anchor: null,
    gone: false,
    values: {},
    revivable: false,
    lineChar: null,
    subtasks: [],
    ...values,
  }
}

/** The tasks that the app creates for a text. The id of each task is also its name. */
function rowsOf(text: string): ChecklistRow[] {
  return parseChecklists(text).flatMap(({ heading, name, lines }) => {
    const anchor = heading && anchorize(text, heading.wordsStart, heading.wordsEnd)
    const subtasks = lines.map(({ words, ticked, wordsStart, wordsEnd }, index) =>
      row(words, {
        parentId: idFrom(name),
        anchor: anchorize(text, wordsStart, wordsEnd),
        state: ticked ? 'done' : 'open',
        sortKey: `line:00000${index}`,
      }),
    )
    return [row(name, { anchor, subtasks }), ...subtasks]
  })
}

type Change = { rows?: (rows: ChecklistRow[]) => ChecklistRow[] }

/** Describes each write: "tent torch done" renames the task "tent" to "torch" and completes it. */
function planned(before: string, after: string, { rows = (same) => same }: Change = {}) {
  const { groups, deletes } = planChecklists({
    content: after,
    title: null,
    previous: { content: before, title: null },
    rows: rows(rowsOf(before)),
    mode: 'person_edit',
  })
  const writes = groups.flatMap(({ task, subtasks }) => [task, ...subtasks])
  const lines = writes.map(({ id, name, state, revive, ...write }) => {
    const flags = Object.entries({ revive, ...write }).filter(([, value]) => value === true)
    const changed = flags.map(([flag]) => flag).filter((flag) => flag !== 'writeAnchor')
    return [id ?? 'new', name, state, ...changed].filter(Boolean).join(' ')
  })
  return [...lines, ...deletes.map((id) => `delete ${id}`)]
}

const withChange = (id: string, values: Partial<ChecklistRow>) => ({
  rows: (rows: ChecklistRow[]) =>
    rows.map((each) => (each.id === id ? { ...each, ...values } : each)),
})

const TRIP = '# Trip\n- [ ] tent\n- [ ] map'

test.each<[string, string, string, string[]]>([
  ['writing a new note', '', '# Trip\n- [x] tent', ['new Trip done', 'new tent done']],
  ['no change', TRIP, TRIP, ['Trip', 'tent', 'map']],
  ['adding words above the list', TRIP, `Plans\n${TRIP}`, ['Trip', 'tent', 'map']],
  ['ticking a line', TRIP, TRIP.replace('[ ]', '[x]'), ['Trip', 'tent done', 'map']],
  ['adding a line', TRIP, `${TRIP}\n- [ ] tea`, ['Trip', 'tent', 'map', 'new tea open']],
  ['deleting a line', TRIP, '# Trip\n- [ ] map', ['Trip', 'map', 'delete tent']],
  [
    'replacing the words of a line',
    TRIP,
    TRIP.replace('tent', 'torch'),
    ['Trip', 'tent torch', 'map'],
  ],
  [
    'adding to the words of a line',
    TRIP,
    TRIP.replace('tent', 'tents'),
    ['Trip', 'tent tents', 'map'],
  ],
  ['changing the heading', TRIP, TRIP.replace('Trip', 'Rome'), ['Trip Rome', 'tent', 'map']],
  ['deleting the list', TRIP, 'Plans', ['delete tent', 'delete map', 'delete Trip']],
  [
    'deleting a heading (“tea” stays a subtask of “Food”)',
    `${TRIP}\n# Food\n- [ ] tea`,
    `${TRIP}\n- [ ] tea`,
    ['Trip', 'tent', 'map', 'tea'],
  ],
  [
    'splitting a list in two',
    TRIP,
    '# Trip\n- [ ] tent\n# More\n- [ ] map',
    ['Trip', 'tent', 'new More open', 'map reparent'],
  ],
])('updates tasks after %s', (_case, before, after, expected) => {
  expect(planned(before, after)).toEqual(expected)
})

test('renames a list without a heading when the words above it change, unless the person has named it', () => {
  const [before, after] = ['Trip\n- [ ] tent', 'Rome\n- [ ] tent']
  expect(planned(before, after)).toEqual(['Trip Rome', 'tent'])
  expect(planned(before, after, withChange('Trip', { name: 'Packing' }))).toEqual(['Trip', 'tent'])
})

test('keeps a task’s custom name while its line is unchanged', () => {
  const renamed = withChange('tent', { name: 'The big tent' })
  expect(planned(TRIP, `Plans\n${TRIP}`, renamed)).toEqual(['Trip', 'tent', 'map'])
})

test('restores tasks that were deleted with their lines, but not those that the person deleted', () => {
  const gone = (revivable: boolean) => ({
    rows: (rows: ChecklistRow[]) => rows.map((each) => ({ ...each, gone: true, revivable })),
  })
  const previousText = '# Trip\n- [ ] tent'
  expect(planned(previousText, previousText, gone(true))).toEqual(['Trip revive', 'tent revive'])
  expect(planned(previousText, previousText, gone(false))).toEqual(['Trip', 'tent'])
  // “tea” needs a parent task, so the task of the list is created again.
  expect(planned(previousText, `${previousText}\n- [ ] tea`, gone(false))).toEqual([
    'new Trip open',
    'tent',
    'new tea open',
  ])
})

/** Maps a task's id to the index of its checklist line and the task's due date. */
type Placed = Record<string, [line: number, dueOn?: string]>

test.each<[string, string, string, Placed, string[]]>([
  [
    'deleting the first of two equal lines',
    '- [ ] map\n- [ ] tea\n- [ ] map',
    '- [ ] tea\n- [ ] map',
    { first: [0], tea: [1], dated: [2, '2026-10-01'] },
    ['tea', 'dated', 'delete first'],
  ],
  [
    'deleting one of two adjacent equal lines',
    '- [ ] map\n- [ ] map',
    '- [ ] map',
    { first: [0], dated: [1, '2026-10-01'] },
    ['dated', 'delete first'],
  ],
  [
    'rewording a line whose old words are also in another line',
    'Milk is out\n- [ ] Milk\n- [ ] tea',
    'Milk is out\n- [ ] Oat drink\n- [ ] tea',
    { dated: [0, '2026-10-01'], tea: [1] },
    ['dated Oat drink', 'tea'],
  ],
  [
    'moving a line with several tasks',
    '- [ ] map\n- [ ] tea\n- [ ] milk',
    '- [ ] tea\n- [ ] milk\n- [ ] map',
    { bare: [0], dated: [0, '2026-10-01'], other: [0, '2026-10-02'], tea: [1], milk: [2] },
    ['tea', 'milk', 'dated', 'delete bare'],
  ],
])('keeps due dates after %s', (_case, before, after, placed, expected) => {
  const lines = parseChecklists(before).flatMap((list) => list.lines)
  const subtasks = Object.entries(placed).flatMap(([id, [index, dueOn]]) =>
    lines.slice(index, index + 1).map(({ words, wordsStart, wordsEnd }) => {
      const anchor = anchorize(before, wordsStart, wordsEnd)
      return row(id, { parentId: idFrom('list'), name: words, anchor, values: { dueOn } })
    }),
  )
  const rows = () => [row('list', { name: 'Checklist', subtasks }), ...subtasks]
  expect(planned(before, after, { rows }).slice(1)).toEqual(expected)
})

test('turns a separate task into a subtask if it is linked to a checklist line', () => {
  const alone = withChange('tent', { parentId: null })
  expect(planned(TRIP, TRIP, alone)).toEqual(['Trip', 'tent adopt reparent', 'map'])
})

test('gives new lines sort keys between those of their neighbours, and updates the anchors of the lines below', () => {
  const content = '# Trip\n- [ ] tent\n- [ ] tea\n- [ ] map'
  const rows = rowsOf(TRIP)
  const previous = { content: TRIP, title: null }
  const [group] = planChecklists({
    content,
    title: null,
    previous,
    rows,
    mode: 'person_edit',
  }).groups
  expect(group?.subtasks.map(({ sortKey }) => sortKey)).toEqual([
    undefined,
    'line:000000i',
    undefined,
  ])
  expect(group?.subtasks.map(({ writeAnchor }) => writeAnchor)).toEqual([false, true, true])
  expect(group?.subtasks[2]?.anchor).toMatchObject({ anchorStart: 34, anchorText: 'map' })
})
