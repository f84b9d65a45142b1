import { expect, test } from 'vitest'
import { hasContent } from './hasContent'

test.each([
  ['- [ ] ', false],
  ['1. ', false],
  ['## \n> \n---', false],
  ['```\n\n```', false],
  ['- [ ] a', true],
  ['?', true],
  ['![](fendles://attachment/1)', true],
  [`${'\n'.repeat(1000)}a`, true],
])('%j has content: %s', (body, expected) => {
  expect(hasContent({ title: '', body })).toBe(expected)
})
