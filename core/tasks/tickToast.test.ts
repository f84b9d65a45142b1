import { expect, test } from 'vitest'
import { tickToast } from './tickToast'

const task = { id: 'list', parentId: null }
const line = { id: 'a', parentId: 'list' }

test.each([
  ['a task ticked', { done: true, tapped: task, changed: ['list', 'a'] }, 'Done'],
  ['a task reopened', { done: false, tapped: task, changed: ['list'] }, 'Reopened'],
  ['nothing changed', { done: true, tapped: task, changed: [] }, undefined],
  ['a line ticked', { done: true, tapped: line, changed: ['a'] }, undefined],
  ['a line ticked away', { done: true, tapped: line, changed: ['a'], leaves: true }, 'Done'],
  ['the last line', { done: true, tapped: line, changed: ['a', 'list'] }, 'Packing done'],
  [
    'the last line of a blank task',
    { done: true, tapped: line, changed: ['a', 'list'], taskName: ' ' },
    'Done',
  ],
  ['a line reopened', { done: false, tapped: line, changed: ['a', 'list'] }, undefined],
])('%s', (_case, { changed, ...tick }, message) => {
  const changes = changed.map((id) => ({ id }))
  const receipt = tickToast({ taskName: ' Packing ', ...tick, changed: changes })
  expect(receipt?.message).toBe(message)
  if (receipt) expect(receipt.undo).toBe(changes)
})
