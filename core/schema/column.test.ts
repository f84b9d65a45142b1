import { expect, test } from 'vitest'
import { c } from './column'

test('each modifier returns a new column and leaves the old one unchanged', () => {
  const text = c.text()
  expect(text.notNull().default('a').default('b').spec).toMatchObject({
    notNull: true,
    default: 'b',
  })
  expect(text.default('x').primaryKey().spec).toMatchObject({ notNull: true, primaryKey: true })
  expect(text.spec).toEqual({ kind: 'text', notNull: false, primaryKey: false })
})
