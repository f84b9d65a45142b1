import { expect, test } from 'vitest'
import type { ActStatus } from '../wire/librarian'
import { groupActions, reviewCountLine } from './actCounts'

function acts(opType: string, ...statuses: ActStatus[]) {
  return statuses.map((status, index) => ({ id: `${opType}-${index}`, opType, status }))
}

test.each([
  [[], 'No changes.'],
  [acts('move_item', 'applied'), 'Nothing left to decide · 1 already applied'],
  [acts('move_item', 'undone', 'dismissed'), 'Nothing left to decide'],
  [acts('move_item', 'proposed', 'undone', 'applied'), '1 change · 1 already applied'],
  [
    [
      ...acts('create_category', 'proposed'),
      ...acts('file_cluster', 'proposed'),
      ...acts('move_item', 'proposed'),
    ],
    '3 changes · 2 new fendles, 1 move',
  ],
])('summarizes a list of acts as “$1”', (actions, line) =>
  expect(reviewCountLine(actions)).toBe(line),
)

test('groups acts by type if there are many', () => {
  const moves = acts('move_item', 'proposed', 'applied', 'applied')
  const few = [...moves, ...acts('sing', 'applied')]
  expect(groupActions(few)).toMatchObject([{ label: '', selectableIds: ['move_item-0'] }])
  const newFendles = [...acts('create_category', 'proposed'), ...acts('file_cluster', 'proposed')]
  const many = [...few, ...newFendles, ...acts('create_category', 'proposed')]
  expect(groupActions(many).map(({ label }) => label)).toEqual([
    '1 of 3 moves',
    '1 change decided',
    '3 new fendles',
  ])
})
