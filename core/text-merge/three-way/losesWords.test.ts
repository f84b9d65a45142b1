import { expect, test } from 'vitest'
import { losesWords } from './losesWords'

const texts = { base: '1. milk\n2. tea', ours: '1. rye\n2. milk\n3. tea', theirs: '1. green milk' }

test.each([
  ['accepts a merge that keeps all added words', '1. rye\n2. green milk', [], false],
  ['accepts a merge that sets some words aside', '1. rye\n2. milk', ['green milk'], false],
  ['notices that a word only they added is missing', '1. rye\n2. milk', [], true],
  ['notices that a word only we added is missing', '1. green milk', [], true],
])('%s', (_name, text, setAside, loses) => {
  expect(losesWords(texts, { text, setAside })).toBe(loses)
})
