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
  ['ﾊﾞﾘ', 'バリ'],
  ['Алёна', 'Алена'],
  ['Ελλάδα', 'Ελλαδα'],
  ['שָׁלוֹם', 'שלום'],
  ['مُحَمَّد', 'محمد'],
])('treats %j and %j as the same name', (a, b) => {
  expect(normalizeThingName(a)).toBe(normalizeThingName(b))
})

test.each([
  ['パリ', 'バリ'],
  ['ビル', 'ビール'],
  ['ไกล', 'ไก่ล'],
  ['कल', 'कल्'],
  ['Бойко', 'Боико'],
])('treats %j and %j as different names', (a, b) => {
  expect(normalizeThingName(a)).not.toBe(normalizeThingName(b))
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
  ['New York City', 'york'],
  ['New York', 'new-york'],
  ['昨日、東京タワーに行った', '東京タワー'],
  ['서울에서 만나', '서울'],
  ['เมื่อวานไปวัดโพธิ์มา', 'วัดโพธิ์'],
  ['Cafe\u0301 Central', 'caf\u00e9'],
])('%j contains the words %j', (text, words) => {
  expect(containsWholeWords(text, words)).toBe(true)
})

test.each([
  ['Yorkshire pudding', 'york'],
  ['New York', 'york new'],
  ['New York', '?!'],
  ['', 'york'],
  ['パンダを見た', 'パン'],
  ['북서울', '서울'],
])('%j doesn’t contain the words %j', (text, words) => {
  expect(containsWholeWords(text, words)).toBe(false)
})

test('doesn’t find half of a very long word', () => {
  expect(containsWholeWords('カ'.repeat(100_000), 'カ'.repeat(50_000))).toBe(false)
})
