import { expect, test } from 'vitest'
import { losesWords } from './losesWords'

const texts = { base: '1. milk\n2. tea', ours: '1. rye\n2. milk\n3. tea', theirs: '1. green milk' }

test.each([
  ['all words', '1. rye\n2. green milk', [], false],
  ['all words, some set aside', '1. rye\n2. milk', ['green milk'], false],
  ['none of the words that only they added', '1. rye\n2. milk', [], true],
  ['none of the words that only we added', '1. green milk', [], true],
])('checks a merge that kept %s', (_name, text, setAside, loses) => {
  expect(losesWords(texts, { text, setAside })).toBe(loses)
})
