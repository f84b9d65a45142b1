import { expect, test } from 'vitest'
import { EMPTY_SELECTION, isAllSelected, orderedIds, toggle, without } from './selectionSet'

const ab = new Set(['a', 'b'])

test('toggling doesn’t change the original set', () => {
  const one = toggle(EMPTY_SELECTION, 'a')
  expect([...one]).toEqual(['a'])
  expect([...toggle(one, 'a')]).toEqual([])
  expect([one.size, EMPTY_SELECTION.size]).toEqual([1, 0])
})

test('a list is fully selected if all its rows are, but never if it is empty', () => {
  expect(isAllSelected(ab, ['a', 'b'])).toBe(true)
  expect(isAllSelected(ab, ['a', 'b', 'c'])).toBe(false)
  expect(isAllSelected(ab, [])).toBe(false)
})

test('removing ids returns the same set if nothing changes', () => {
  expect(without(ab, ['c'])).toBe(ab)
  expect(without(EMPTY_SELECTION, ['a'])).toBe(EMPTY_SELECTION)
  expect([...without(ab, ['b', 'b'])]).toEqual(['a'])
})

test('the selected ids are in the list’s order, each once', () => {
  expect(orderedIds(new Set(['c', 'a']), ['a', 'b', 'c', 'a'])).toEqual(['a', 'c'])
})
