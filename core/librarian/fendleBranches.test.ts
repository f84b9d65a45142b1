import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import {
  type BranchLibrary,
  branchFendleIds,
  branchNoteIds,
  buildFendleBranches,
} from './fendleBranches'

const LIBRARY: BranchLibrary = {
  noteTitles: new Map([
    ['soil', 'Soil'],
    ['soup', 'Soup'],
    ['seeds', 'Seeds'],
  ]),
  fendles: new Map([
    ['garden', { name: 'Garden', parentId: null }],
    ['beds', { name: 'Beds', parentId: idFrom('garden') }],
    ['kitchen', { name: 'Kitchen', parentId: null }],
  ]),
  fendleNotes: new Map([
    [
      'garden',
      [
        { id: idFrom('soil'), title: 'Soil' },
        { id: idFrom('seeds'), title: 'Seeds' },
      ],
    ],
    ['beds', []],
  ]),
  noteFendles: new Map([
    ['soil', [idFrom('garden'), idFrom('kitchen')]],
    ['soup', [idFrom('kitchen')]],
  ]),
}

const act = (opType: string, payload: Record<string, unknown>, id = opType) => ({
  id,
  opType,
  payload,
  targetItemId: null,
  targetCategoryId: null,
})

/** Each branch in a line: name, status, what comes, goes and stays. */
function branches(...acts: ReturnType<typeof act>[]): string[] {
  return buildFendleBranches(acts, LIBRARY).map(
    ({ fendleName, statusLine, arrivingTotal, leavingTotal, staying, note }) =>
      [fendleName, statusLine, `+${arrivingTotal} -${leavingTotal} =${staying}`, note]
        .filter(Boolean)
        .join(' | '),
  )
}

test.each([
  [
    'a new fendle',
    act('create_category', { name: 'Pests' }),
    ['Pests | +0 -0 =null | Starts empty.'],
  ],
  [
    'a cluster with more notes than it names',
    act('file_cluster', { name: 'Earth', itemIds: ['soil', 'seeds'], itemCount: 9 }),
    ['Earth | +9 -0 =null'],
  ],
  [
    'a note that is on the target already only leaves',
    act('move_item', { itemId: 'soil', categoryIds: ['garden'] }),
    ['Kitchen | 1 note leaves. | +0 -1 =null'],
  ],
  [
    'a note from another fendle',
    act('set_item_categories', { itemId: 'soup', categoryIds: ['garden', 'kitchen'] }),
    ['Garden | 1 note moves here. | +1 -0 =2'],
  ],
  [
    'a note whose fendles are not read yet',
    act('move_item', {
      itemId: 'new',
      itemTitle: 'New',
      categoryIds: ['garden'],
      before: { categories: ['Inbox', 'Garden'] },
    }),
    ['Garden | 1 note moves here. | +1 -0 =2', 'Inbox | 1 note leaves. | +0 -1 =null'],
  ],
  [
    'a merge',
    act('merge_categories', {
      sourceCategoryId: 'garden',
      targetCategoryId: 'kitchen',
      reparentedChildCount: 2,
    }),
    [
      'Garden | Folds into “Kitchen”. | +0 -2 =null | Its 2 sub-fendles move under “Kitchen” too.',
      'Kitchen | 2 notes move here. | +2 -0 =null',
    ],
  ],
  [
    'a merge of an empty one',
    act('merge_categories', { sourceCategoryId: 'beds', targetCategoryId: 'kitchen' }),
    ['Beds | Folds into “Kitchen”. | +0 -0 =null | It holds nothing.'],
  ],
  [
    'a fendle that goes to the top',
    act('reparent_category', { categoryId: 'beds', parentId: null }),
    ['Beds | Moves from “Garden” to “Top level”. | +0 -0 =0'],
  ],
  [
    'a removed one',
    act('delete_category', { categoryId: 'beds' }),
    ['Beds | Goes away. | +0 -0 =null | It holds nothing.'],
  ],
  ['something else', act('archive_item', { itemId: 'soil' }), []],
])('%s', (_name, one, expected) => expect(branches(one)).toEqual(expected))

test('a note that two acts bring is counted once', () => {
  const move = { itemId: 'soup', categoryIds: ['garden'] }
  expect(branches(act('move_item', move, 'a'), act('move_item', move, 'b'))[0]).toContain('+1')
})

test('what has to be read for them', () => {
  const acts = [
    act('move_items', { itemIds: ['b', 'a'], categoryIds: ['garden'] }),
    act('reparent_category', { categoryId: 'beds', parentId: 'garden' }),
    act('archive_item', { itemId: 'c' }),
  ]
  expect([branchFendleIds(acts), branchNoteIds(acts)]).toEqual([
    ['beds', 'garden'],
    ['a', 'b'],
  ])
})
