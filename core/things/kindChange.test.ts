import { expect, test } from 'vitest'
import {
  asKind,
  asKindBefore,
  isKindUndo,
  kindChangeRefusal,
  kindChangeRefusalMessage,
} from './kindChange'
import type { ThingKind } from './thingKinds'

test('allows products to become tasks, but no other change of kind', () => {
  const refusal = (from: ThingKind, to: ThingKind) =>
    kindChangeRefusal({ from, to }, { kind: from, state: null })
  expect(refusal('product', 'task')).toBeNull()
  expect(refusal('task', 'product')?.code).toBe('not_allowed')
  expect(refusal('product', 'book')?.code).toBe('not_allowed')
})

test('a task can only become a product again if it was one', () => {
  const product = { name: 'Pot', state: null, attributes: {}, attribute_meta: { name: {} } }
  const task = asKind('task', product, new Date())
  const undo = { from: 'task', to: 'product' } as const
  expect(isKindUndo(undo, task)).toBe(true)
  expect(isKindUndo(undo, { kind: 'task', attribute_meta: { name: {} } })).toBe(false)
  const productAgain = asKindBefore('product', { ...product, ...task })
  expect(productAgain).toMatchObject({ state: null, attribute_meta: product.attribute_meta })
})

test.each([
  ['An article cannot become a task.', { code: 'not_allowed', from: 'article_paper', to: 'task' }],
  ['It is an organisation now.', { code: 'kind_moved', kind: 'org' }],
  ['It is marked owned, and a task cannot be.', { code: 'has_state', state: 'owned', to: 'task' }],
  ['Its note already has the task “Lamp”.', { code: 'already_a_task', name: 'Lamp' }],
] as const)('explains why a thing can’t change its kind: “%s”', (message, refusal) => {
  expect(kindChangeRefusalMessage(refusal)).toBe(message)
})
