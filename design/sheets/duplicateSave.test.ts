import { expect, test } from 'vitest'
import { assertDuplicateSources, duplicateSaveHeadline } from './duplicateSave'

const source = (id: string, isNew: boolean) => ({ id, label: id, isNew })

test.each([
  ['a single source', [source('a', true)], /got 1 sources/],
  ['older sources only', [source('a', false), source('b', false)], /no source is newly merged/],
  ['new sources only', [source('a', true), source('b', true)], /first save/],
])('throws for %s', (_case, sources, reason) => {
  expect(() => assertDuplicateSources(sources)).toThrow(reason)
})

test('accepts a mix of new and older sources', () => {
  expect(() => assertDuplicateSources([source('a', false), source('b', true)])).not.toThrow()
})

test('the headline contains the name, which mustn’t be empty', () => {
  expect(duplicateSaveHeadline(' Café Luz ')).toBe('Café Luz — already on your fendles')
  expect(() => duplicateSaveHeadline('  ')).toThrow(/must not be empty$/)
})
