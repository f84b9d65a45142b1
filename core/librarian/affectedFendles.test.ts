import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import type { ActFacts } from '../wire/librarian'
import {
  affectedFendles,
  fendleIdsOfActs,
  type LibraryOfActs,
  noteIdsOfActs,
} from './affectedFendles'
import { NO_FACTS } from './describeAct'

const LIBRARY: LibraryOfActs = {
  fendles: new Map([
    ['inbox', { name: 'Inbox', parentId: null }],
    ['garden', { name: 'Garden', parentId: null }],
    ['beds', { name: 'Beds', parentId: idFrom('garden') }],
    ['kitchen', { name: 'Kitchen', parentId: null }],
  ]),
  fendleNotes: new Map([
    ['garden', [idFrom('soil'), idFrom('seeds')]],
    ['kitchen', [idFrom('soil'), idFrom('soup')]],
    ['beds', []],
  ]),
  noteFendles: new Map([
    ['soil', [idFrom('garden'), idFrom('kitchen')]],
    ['soup', [idFrom('kitchen')]],
    ['new', [idFrom('inbox')]],
  ]),
}

const act = (
  opType: string,
  payload: Record<string, unknown>,
  facts: Partial<ActFacts> = {},
  id = opType,
) => ({ id, opType, payload, facts: { ...NO_FACTS, ...facts } })

/**
 * Returns a line for each fendle. "Garden | 1 note leaves. | +0 -1 =2" means that no note arrives,
 * one leaves and two stay. "=null" means that the fendle is new or removed.
 */
function affected(...acts: ReturnType<typeof act>[]): string[] {
  return affectedFendles(acts, LIBRARY).map(
    ({ fendleName, statusLine, arrivingTotal, leavingTotal, staying, remark }) =>
      [fendleName, statusLine, `+${arrivingTotal} -${leavingTotal} =${staying}`, remark]
        .filter(Boolean)
        .join(' | '),
  )
}

test.each([
  [
    'a new fendle',
    act('create_category', { fendleKey: 'pests' }, { name: 'Pests' }),
    ['Pests | +0 -0 =null | Starts empty.'],
  ],
  [
    'notes that leave their fendles for a new one',
    act(
      'file_cluster',
      { fendleKey: 'earth', itemIds: ['soil', 'soup'], unfileFromOthers: true },
      { name: 'Earth' },
    ),
    [
      'Earth | +2 -0 =null',
      'Garden | 1 note leaves. | +0 -1 =1',
      'Kitchen | 2 notes leave. | +0 -2 =0',
    ],
  ],
  [
    'a note that leaves one of its two fendles',
    act('move_item', { itemId: 'soil', categoryIds: ['garden'] }),
    ['Kitchen | 1 note leaves. | +0 -1 =1'],
  ],
  [
    'a note that is added to a second fendle',
    act('set_item_categories', { itemId: 'soup', categoryIds: ['garden', 'kitchen'] }),
    ['Garden | 1 note moves here. | +1 -0 =2'],
  ],
  [
    'a merge of two fendles that share a note',
    act(
      'merge_categories',
      { sourceCategoryId: 'garden', targetCategoryId: 'kitchen' },
      { innerFendles: 2 },
    ),
    [
      'Garden | Folds into “Kitchen”. | +0 -2 =null | Its 2 sub-fendles move under “Kitchen” too.',
      'Kitchen | 1 note moves here. | +1 -0 =2',
    ],
  ],
  [
    'a merge of an empty fendle',
    act('merge_categories', { sourceCategoryId: 'beds', targetCategoryId: 'kitchen' }),
    ['Beds | Folds into “Kitchen”. | +0 -0 =null | It holds nothing.'],
  ],
  [
    'a fendle that moves to the top level',
    act('reparent_category', { categoryId: 'beds', parentId: null }),
    ['Beds | Moves from “Garden” to “Top level”. | +0 -0 =0'],
  ],
  [
    'a removed fendle without notes',
    act('delete_category', { categoryId: 'beds' }),
    ['Beds | Goes away. | +0 -0 =null | It holds nothing.'],
  ],
  [
    'a removed fendle with notes',
    act('delete_category', { categoryId: 'garden' }),
    ['Garden | Goes away. | +0 -0 =null | It still holds 2 notes.'],
  ],
  [
    'a new note',
    act('create_item', { itemId: 'x', categoryIds: ['garden'] }, { name: 'Frost' }),
    ['Garden | 1 note moves here. | +1 -0 =2'],
  ],
  ['nothing if a note is archived', act('archive_item', { itemId: 'soil' }), []],
])('shows %s', (_name, one, expected) => expect(affected(one)).toEqual(expected))

test('counts a note once if two acts move it', () => {
  const move = { itemId: 'soup', categoryIds: ['garden'] }
  expect(affected(act('move_item', move), act('set_item_categories', move))[0]).toContain('+1')
})

test('lists the fendles and notes that acts refer to', () => {
  const from = [{ id: idFrom<never>('inbox'), name: 'Inbox', path: 'Inbox' }]
  const acts = [
    act('file_cluster', { itemIds: ['b', 'a'], existingCategoryId: 'garden' }, { from }),
    act('reparent_category', { categoryId: 'beds', parentId: 'garden' }),
  ]
  expect([fendleIdsOfActs(acts), noteIdsOfActs(acts)]).toEqual([
    ['beds', 'garden', 'inbox'],
    ['a', 'b'],
  ])
})
