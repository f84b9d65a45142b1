import { expect, test } from 'vitest'
import { pairId, splitPairId } from './pairId'

test('splits a pair id at the first slash', () => {
  expect(splitPairId(pairId('a', 'b/c'))).toEqual(['a', 'b/c'])
  for (const id of ['ab', '/b', 'a/']) expect(() => splitPairId(id)).toThrow(`Not a pair id: ${id}`)
})
