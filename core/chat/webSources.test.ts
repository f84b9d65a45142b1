import { expect, test } from 'vitest'
import { visibleWebSources } from './webSources'

test('shows each page once, in the order in which the answer names them', () => {
  const sources = ['a', 'b', 'a', 'c'].map((url, n) => ({ url, title: `${n}` }))
  expect(visibleWebSources(sources).map(({ title }) => title)).toEqual(['0', '1', '3'])
})
