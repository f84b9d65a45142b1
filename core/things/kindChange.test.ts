import { expect, test } from 'vitest'
import { kindChangeAllowed, kindChangeRefusalMessage } from './kindChange'

test('only a product can become something else: a task', () => {
  expect(kindChangeAllowed('product', 'task')).toBe(true)
  expect(kindChangeAllowed('task', 'product')).toBe(false)
  expect(kindChangeAllowed('product', 'book')).toBe(false)
})

test.each([
  [{ code: 'not_allowed', from: 'article_paper', to: 'task' }, 'An article cannot become a task.'],
  [{ code: 'kind_moved', kind: 'org' }, 'It is an organisation now.'],
  [{ code: 'has_state', state: 'owned', to: 'task' }, 'It is marked owned, and a task cannot be.'],
  [{ code: 'already_a_task', name: 'Lamp' }, 'Its note already has the task “Lamp”.'],
] as const)('says why: %j', (refusal, message) => {
  expect(kindChangeRefusalMessage(refusal)).toBe(message)
})
