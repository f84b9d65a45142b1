import type { JudgedThing } from '@fendles/core/named-things/usableLink'
import { expect, test } from 'vitest'
import { chosenBlocks, offerAddLabel, offerRows } from './offerRows'

const film: JudgedThing = {
  saidAs: 'solaris',
  status: 'found',
  verdict: null,
  verdictUrl: null,
  rejectedUrls: [],
  match: { url: 'https://a.example', title: 'Solaris', creator: 'Tarkovsky' },
}
const blocks = [
  { type: 'heading', text: 'To watch' },
  { type: 'list_item', text: 'Solaris (1972) — A. T.', namedThingId: 'film' },
  { type: 'list_item', text: '', namedThingId: 'film' },
  { type: 'list_item', text: ' ' },
  { type: 'heading', text: 'To do' },
  { type: 'todo', text: 'Buy\ntickets — soon' },
] as const

test('lists the titles and creators of what an offer would add', () => {
  expect(offerRows(blocks, new Map([['film', film]]))).toEqual([
    { blockIndex: 1, title: 'Solaris (1972)', creator: 'A. T.' },
    { blockIndex: 2, title: 'Solaris', creator: 'Tarkovsky' },
    { blockIndex: 5, title: 'Buy tickets — soon', creator: null },
  ])
})

test('includes a heading once with the blocks chosen below it', () => {
  const includedIndexes = (...chosen: number[]) =>
    chosenBlocks(blocks, new Set(chosen)).map((block) => blocks.indexOf(block as never))
  expect(includedIndexes(1, 2)).toEqual([0, 1, 2])
  expect(includedIndexes(5)).toEqual([4, 5])
})

test.each([
  [1, 1, 'Add to note'],
  [0, 5, 'Add to note'],
  [2, 5, 'Add 2 to note'],
  [4, 4, 'Add 4 to note'],
  [5, 5, 'Add all 5 to note'],
])('labels the button for %i chosen of %i', (chosen, total, label) => {
  expect(offerAddLabel(chosen, total)).toBe(label)
})
