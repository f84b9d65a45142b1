import { expect, test } from 'vitest'
import { BoundedMemo } from './boundedMemo'

test('keeps recently used entries when it makes room for others', () => {
  const memo = new BoundedMemo<string>(12)
  memo.set('aa', 'A')
  memo.set('bb', 'B')
  memo.set('cc', 'C')
  expect(memo.get('aa')).toBe('A')
  memo.set('dd', 'D')
  expect(['aa', 'bb', 'cc', 'dd'].map((key) => memo.get(key))).toEqual(['A', undefined, 'C', 'D'])
})

test('never exceeds its limit of characters', () => {
  const memo = new BoundedMemo<string>(100, (value) => value.length)
  for (let index = 0; index < 200; index++) {
    memo.set(`key ${index % 30}`, 'x'.repeat(index % 25))
    expect(memo.size.chars).toBeLessThanOrEqual(100)
  }
  memo.clear()
  expect(memo.size).toEqual({ entries: 0, chars: 0 })
})

test('doesn’t store an entry that needs more than half of the limit', () => {
  const memo = new BoundedMemo<number>(10)
  memo.set('abcd', 1)
  memo.set('abcdef', 2)
  expect([memo.get('abcd'), memo.get('abcdef')]).toEqual([1, undefined])
})
