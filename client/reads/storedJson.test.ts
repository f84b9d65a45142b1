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
])('reads the stored value %j as the object %j and the ids %j', (value, object, ids) => {
  expect(storedObject(value)).toEqual(object)
  expect(storedIds(value)).toEqual(ids)
})
