import { expect, test } from 'vitest'
import { containsWholeWords, foldForMatch, normalizeThingName } from './textFolding'

test.each([
  ['  Crème \t Brûlée ', 'creme brulee'],
  ['ﬁsh', 'fish'],
  ['Łódź', 'łodz'],
])('normalizes the name %j to %j', (name, normalized) => {
  expect(normalizeThingName(name)).toBe(normalized)
})

test.each([
  ['パリ', 'バリ', false],
  ['ビル', 'ビール', false],
  ['ﾊﾞﾘ', 'バリ', true],
  ['ไกล', 'ไก่ล', false],
  ['कल', 'कल्', false],
  ['Бойко', 'Боико', false],
  ['Алёна', 'Алена', true],
  ['Ελλάδα', 'Ελλαδα', true],
  ['שָׁלוֹם', 'שלום', true],
  ['مُحَمَّد', 'محمد', true],
])('%j and %j are found as the same thing: %s', (a, b, isSame) => {
  expect(normalizeThingName(a) === normalizeThingName(b)).toBe(isSame)
})

test.each([
  ['--New_York, №1!', 'new york 1'],
  ['पानी ❤️', 'पानी'],
  ['Cafe\u0301', 'caf\u00e9'],
  ['İzmir', 'izmir'],
  ['…!?', ''],
])('%j folds to %j', (text, folded) => {
  expect(foldForMatch(text)).toBe(folded)
})

test.each([
  ['New York City', 'york', true],
  ['New York', 'new-york', true],
  ['Yorkshire pudding', 'york', false],
  ['New York', 'york new', false],
  ['New York', '?!', false],
  ['', 'york', false],
  ['昨日、東京タワーに行った', '東京タワー', true],
  ['パンダを見た', 'パン', false],
  ['서울에서 만나', '서울', true],
  ['북서울', '서울', false],
  ['เมื่อวานไปวัดโพธิ์มา', 'วัดโพธิ์', true],
  ['Cafe\u0301 Central', 'caf\u00e9', true],
  ['カ'.repeat(100_000), 'カ'.repeat(50_000), false],
])('%j holds the words %j: %s', (text, words, holds) => {
  expect(containsWholeWords(text, words)).toBe(holds)
})
