import { expect, test } from 'vitest'
import { storedIds, storedObject } from './storedJson'

test.each([
  ['{"a":1}', { a: 1 }, []],
  [{ a: 1 }, { a: 1 }, []],
  ['["a",1,"b"]', {}, ['a', 'b']],
  [['a'], {}, ['a']],
  ['no json', {}, []],
  ['null', {}, []],
  [null, {}, []],
])('the stored value %j', (value, object, ids) => {
  expect(storedObject(value)).toEqual(object)
  expect(storedIds(value)).toEqual(ids)
})
