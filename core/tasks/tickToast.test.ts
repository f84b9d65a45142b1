import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../ids/recordId'
import { tickToast } from './tickToast'

const task = { id: 'list', parentId: null }
const line = { id: 'a', parentId: 'list' }

test.each([
  [
    'ticking a task',
    { done: true, tapped: task, changed: [idFrom<ThingId>('list'), idFrom<ThingId>('a')] },
    'Done',
  ],
  [
    'reopening a task',
    { done: false, tapped: task, changed: [idFrom<ThingId>('list')] },
    'Reopened',
  ],
  ['a tap that changes nothing', { done: true, tapped: task, changed: [] }, undefined],
  ['ticking a line', { done: true, tapped: line, changed: [idFrom<ThingId>('a')] }, undefined],
  [
    'ticking a line that then leaves the list',
    { done: true, tapped: line, changed: [idFrom<ThingId>('a')], leaves: true },
    'Done',
  ],
  [
    'ticking the last line',
    { done: true, tapped: line, changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')] },
    'Packing done',
  ],
  [
    'ticking the last line of a task without a name',
    {
      done: true,
      tapped: line,
      changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')],
      taskName: ' ',
    },
    'Done',
  ],
  [
    'reopening a line',
    { done: false, tapped: line, changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')] },
    undefined,
  ],
])('chooses the message after %s', (_case, { changed, ...tick }, message) => {
  const changes = changed.map((id) => ({ id }))
  const receipt = tickToast({ taskName: ' Packing ', ...tick, changed: changes })
  expect(receipt?.message).toBe(message)
  if (receipt) expect(receipt.undo).toBe(changes)
})
