import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../ids/recordId'
import { tickToast } from './tickToast'

const task = { id: 'list', parentId: null }
const line = { id: 'a', parentId: 'list' }

test.each([
  [
    'a task ticked',
    { done: true, tapped: task, changed: [idFrom<ThingId>('list'), idFrom<ThingId>('a')] },
    'Done',
  ],
  [
    'a task reopened',
    { done: false, tapped: task, changed: [idFrom<ThingId>('list')] },
    'Reopened',
  ],
  ['nothing changed', { done: true, tapped: task, changed: [] }, undefined],
  ['a line ticked', { done: true, tapped: line, changed: [idFrom<ThingId>('a')] }, undefined],
  [
    'a line ticked that leaves the list',
    { done: true, tapped: line, changed: [idFrom<ThingId>('a')], leaves: true },
    'Done',
  ],
  [
    'the last line',
    { done: true, tapped: line, changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')] },
    'Packing done',
  ],
  [
    'the last line of a task without a name',
    {
      done: true,
      tapped: line,
      changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')],
      taskName: ' ',
    },
    'Done',
  ],
  [
    'a line reopened',
    { done: false, tapped: line, changed: [idFrom<ThingId>('a'), idFrom<ThingId>('list')] },
    undefined,
  ],
])('chooses the message after %s', (_case, { changed, ...tick }, message) => {
  const changes = changed.map((id) => ({ id }))
  const receipt = tickToast({ taskName: ' Packing ', ...tick, changed: changes })
  expect(receipt?.message).toBe(message)
  if (receipt) expect(receipt.undo).toBe(changes)
})
