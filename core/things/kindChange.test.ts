import { expect, test } from 'vitest'
import { kindChangeRefusal, kindChangeRefusalMessage } from './kindChange'
import type { ThingKind } from './thingKinds'

test('allows only products to become tasks', () => {
  const refusal = (from: ThingKind, to: ThingKind) =>
    kindChangeRefusal({ from, to }, { kind: from, state: null })
  expect(refusal('product', 'task')).toBeNull()
  expect(refusal('task', 'product')?.code).toBe('not_allowed')
  expect(refusal('product', 'book')?.code).toBe('not_allowed')
})

test.each([
  [{ code: 'not_allowed', from: 'article_paper', to: 'task' }, 'An article cannot become a task.'],
  [{ code: 'kind_moved', kind: 'org' }, 'It is an organisation now.'],
  [{ code: 'has_state', state: 'owned', to: 'task' }, 'It is marked owned, and a task cannot be.'],
  [{ code: 'already_a_task', name: 'Lamp' }, 'Its note already has the task “Lamp”.'],
] as const)('explains why a thing can’t change its kind: %j', (refusal, message) => {
  expect(kindChangeRefusalMessage(refusal)).toBe(message)
})
