import type { PendingFendle } from '@fendles/client/reads/suggestions'
import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { expect, test } from 'vitest'
import { pendingSuggestions } from '../../parts/librarian/suggestions/pendingSuggestions'
import { kindOfOp } from './cardKinds'
import { cardSnippet, cardTitle, noBulkAcceptNotice, peekRow, whatHappens } from './cardWording'
import { type CatchUpCard, cardOfDelete, cardOfFendle, cardOfMerge } from './catchUpCards'

const viewer = { now: new Date('2026-05-04T10:00:00Z'), zone: 'Europe/Berlin' }

function card(opType: string, payload: Record<string, unknown>): CatchUpCard {
  const act: LibrarianAct = {
    id: opType,
    opType,
    payload,
    summary: 'Summary',
    status: 'proposed',
    rationale: null,
    targetItemId: null,
    targetCategoryId: null,
  }
  const origin = { from: 'change_set', changeSetId: 'night' } as const
  return { id: opType, kind: kindOfOp(opType), act, origin }
}

test.each([
  [
    card('move_item', { itemTitle: 'Compost', categoryPaths: ['Garden › Soil'] }),
    'Compost',
    'Garden › Soil',
  ],
  [
    card('file_cluster', { name: 'Soil', parentPath: 'Garden', itemCount: 2 }),
    'Garden › Soil',
    '2 notes',
  ],
  [card('reparent_category', { categoryName: 'Lisbon', parentPath: 'Travel' }), 'Lisbon', 'Travel'],
  [card('merge_categories', { sourcePath: 'Trips', targetPath: 'Travel' }), 'Travel', '2 fendles'],
  [card('something_new', {}), 'Summary', null],
])('a row names what it is about: %#', (one, name, dest) => {
  expect(peekRow(one, viewer)).toEqual({ name, dest })
})

const note = (title: string) => ({
  title,
  content: 'Before eight.',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
})
test('a fendle is suggested once, unless it is there by now', () => {
  const garden = { id: idFrom<FendleId>('garden'), name: 'Garden', parentId: null }
  const seeds = { id: idFrom<FendleId>('seeds'), name: 'Seeds', parentId: garden.id }
  const suggest = (id: string, name: string): PendingFendle => ({
    id,
    name,
    parentId: garden.id,
    noteId: idFrom('a'),
    note: JSON.stringify(note('Compost')),
  })
  const suggested = [suggest('1', 'seed'), suggest('2', 'Soil'), suggest('3', 'soils')]
  const [soil, ...others] = pendingSuggestions(suggested, [garden, seeds])
  expect(others).toEqual([])
  const made = soil && cardOfFendle(soil, buildFendleIndex([garden, seeds]))
  expect(made && peekRow(made, viewer)).toEqual({ name: 'Garden › Soil', dest: '1 note' })
})

const merge = (kept: string, folded: string) =>
  cardOfMerge({
    id: 'merge',
    keptId: idFrom('a'),
    foldedId: idFrom('b'),
    kept: JSON.stringify(note(kept)),
    folded: JSON.stringify(note(folded)),
  })

test('a merge says which note goes, as far as their titles tell them apart', () => {
  const { act } = merge('Plumber', 'Call him')
  expect(whatHappens(act, viewer)).toMatch(/“Plumber” stays .* “Call him” is deleted\./)
  const twice = merge('Plumber', 'Plumber')
  expect(whatHappens(twice.act, viewer)).toMatch(/This note stays .* The other note is deleted\./)
})

test('several cards are counted, and notes are never deleted together', () => {
  const merges = [merge('A', 'B'), card('merge_categories', {})]
  expect(cardTitle('duplicates', merges)).toBe('2 pairs to bring together')
  expect(cardSnippet('duplicates', merges)).toBe('Each pair gets sorted out into one.')
  expect(noBulkAcceptNotice(merges)).toBeNull()
  const empty = cardOfDelete({ id: 'd', noteId: idFrom('a'), reason: 'low_value', ...note('') })
  expect(whatHappens(empty.act, viewer)).toBe('Proposes deleting this note: empty.')
  expect(noBulkAcceptNotice([empty])).toMatch('no bulk delete')
})
