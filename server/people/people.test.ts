import { expect, test } from 'vitest'
import { shownName } from './people'

test.each([
  ['Nora L.', 'nora@example.test', 'Nora L.'],
  [null, 'nora@example.test', 'Nora'],
  [' ', 'nora.van_berg@example.test', 'Nora Van Berg'],
  [null, '_@example.test', '_@example.test'],
])('others see the name %j with the address %s as "%s"', (name, email, shown) => {
  expect(shownName({ name, email })).toBe(shown)
})
