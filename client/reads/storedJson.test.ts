import { expect, test } from 'vitest'
import { storedObject, storedStrings } from './storedJson'

test.each([
  ['an object stored as text', '{"a":1}', { a: 1 }, []],
  ['an object that is already parsed', { a: 1 }, { a: 1 }, []],
  ['the strings in a list stored as text', '["a",1,"b"]', {}, ['a', 'b']],
  ['the strings in a list that is already parsed', ['a'], {}, ['a']],
  ['invalid JSON as empty', 'no json', {}, []],
  ['the text "null" as empty', 'null', {}, []],
  ['a missing value as empty', null, {}, []],
])('reads %s', (_what, value, object, ids) => {
  expect(storedObject(value)).toEqual(object)
  expect(storedStrings(value)).toEqual(ids)
})
