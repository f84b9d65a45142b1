import type { PendingFendle } from '@fendles/client/reads/notes/suggestions'
import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { describeAct } from '@fendles/core/librarian/describeAct'
import { expect, test } from 'vitest'
import { pendingSuggestions } from '../../parts/librarian/suggestions/pendingSuggestions'
import { cardTitle, noBulkAcceptNotice } from './cardWording'
import { cardOfDelete, cardOfFendle, cardOfMerge } from './catchUpCards'

const viewer = { now: new Date('2026-05-04T10:00:00Z'), zone: 'Europe/Berlin' }

const note = (title: string) => ({
  title,
  content: 'Before eight.',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
})
test('suggests a fendle only once, and not if it already exists', () => {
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
  expect(made && describeAct(made.act, viewer)).toMatchObject({
    name: 'Garden › Soil',
    happens: '1 note moves here.',
  })
})

const merge = (kept: string, folded: string) =>
  cardOfMerge(
    {
      id: 'merge',
      keptId: idFrom('a'),
      foldedId: idFrom('b'),
      kept: JSON.stringify(note(kept)),
      folded: JSON.stringify(note(folded)),
      keptFendleId: idFrom('garden'),
      foldedFendleId: null,
    },
    buildFendleIndex([{ id: idFrom<FendleId>('garden'), name: 'Garden', parentId: null }]),
  )

test('names the note that a merge removes, unless both have the same title', () => {
  const happens = (kept: string, folded: string) =>
    describeAct(merge(kept, folded).act, viewer).happens
  expect(happens('Plumber', 'Call him')).toMatch(/“Plumber” stays .* “Call him” is deleted\./)
  expect(happens('Plumber', 'Plumber')).toMatch(/This note stays .* The other note is deleted\./)
})

test('says where a pair of notes is, because other pairs can have the same title', () => {
  expect(describeAct(merge('Costs', 'Costs').act, viewer).also).toBe('Garden · 2 saves')
})

test('counts the pairs to merge, and says that notes can’t be deleted in bulk', () => {
  const merges = [merge('A', 'B'), merge('C', 'D')]
  expect(cardTitle('duplicates', merges)).toBe('2 pairs to bring together')
  expect(noBulkAcceptNotice(merges)).toBeNull()
  const emptyNote = { ...note(''), content: '' }
  const empty = cardOfDelete({ id: 'd', noteId: idFrom('a'), reason: 'low_value', ...emptyNote })
  expect(describeAct(empty.act, viewer).happens).toBe('Proposes deleting this note: empty.')
  expect(noBulkAcceptNotice([empty])).toMatch('no bulk delete')
})
