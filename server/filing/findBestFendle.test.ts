import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { findBestFendle, INBOX, usualShares } from './findBestFendle'

const garden: FendleId = newId()
const kitchen: FendleId = newId()
const kingEdward: FendleId = newId()
const pinkFirApple: FendleId = newId()

test.each([
  ['most words of a short note', 6, 10, garden],
  ['a few words of a long article', 30, 200, undefined],
])('compares %s with the notes of a fendle', (_what, shared, all, expected) => {
  const isShared = (_: unknown, index: number) => new Map(index < shared ? [[garden, 2]] : [])
  const found = findBestFendle({
    words: Array.from({ length: all }, isShared),
    shares: new Map([garden, kitchen].map((id) => [id, 0.25])),
    paths: new Map([garden, kitchen].map((id) => [id, [id]])),
  })
  expect(found?.fendleId).toBe(expected)
})

test('doesn’t draw notes with everyday words to the fendle with the longest articles', () => {
  const paths = new Map([garden, kitchen].map((id) => [id, [id]]))
  const usesOf = (inGarden: number, inKitchen: number) =>
    new Map([
      [garden, inGarden],
      [kitchen, inKitchen],
    ])
  const library = { noteCounts: usesOf(100, 100), wordCounts: usesOf(20_000, 2000) }
  const found = findBestFendle({
    words: Array.from({ length: 50 }, () => usesOf(10, 1)),
    shares: usualShares(library, paths),
    paths,
  })
  expect(found).toBe(null)
})

test('leaves a note in the Inbox if most similar notes are there', () => {
  const inbox: FendleId = newId()
  const fendleOf = (inInbox: number) =>
    findBestFendle({
      words: [new Map([garden, inbox].map((id) => [id, id === garden ? 3 : inInbox]))],
      shares: new Map([garden, INBOX].map((id) => [id, 0.4])),
      paths: new Map([
        [garden, [garden]],
        [inbox, [INBOX]],
      ]),
    })?.fendleId
  expect([fendleOf(1), fendleOf(9)]).toEqual([garden, undefined])
})

test('files a list that names several nested fendles on the fendle around them', () => {
  const usedOn = (id: FendleId) => new Map([[id, 5]])
  const names = [kingEdward, kingEdward, pinkFirApple, pinkFirApple, pinkFirApple].map(usedOn)
  const paths = new Map([kingEdward, pinkFirApple].map((id) => [id, [garden, id]]))
  const fendleOf = (words: Map<FendleId, number>[]) =>
    findBestFendle({
      words,
      shares: new Map([garden, kitchen].map((id) => [id, 0.25])),
      paths,
    })?.fendleId
  expect(fendleOf(names)).toBe(garden)
  expect(fendleOf(names.slice(0, 2))).toBe(kingEdward)
})
