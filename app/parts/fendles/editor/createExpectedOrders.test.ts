import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { createExpectedOrders } from './createExpectedOrders'

test('each tap on “Move up” starts from the result of the previous one, unless the order was changed elsewhere', () => {
  const order = (names: string) => [...names].map((name) => idFrom(name))
  const orders = createExpectedOrders()
  expect(orders.latest(order('abc'))).toEqual(order('abc'))
  orders.expect(order('acb'))
  expect(orders.latest(order('abc'))).toEqual(order('acb'))
  orders.expect(order('cab'))
  // The result of the first tap is now visible.
  expect(orders.latest(order('acb'))).toEqual(order('cab'))
  // The order was changed elsewhere, so the earlier taps no longer count.
  expect(orders.latest(order('bac'))).toEqual(order('bac'))
  expect(orders.latest(order('abc'))).toEqual(order('abc'))
})
