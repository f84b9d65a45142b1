import { expect, test } from 'vitest'
import { idFrom, type NoteId } from '../ids/recordId'
import type { SearchByMeaningResponse } from '../wire/search'
import {
  type MeaningFacts,
  type SearchFacts,
  searchScreenState,
  semanticStateFrom,
  semanticStatusLine,
} from './searchOutcome'

const hit = {
  id: idFrom<NoteId>('n'),
  title: null,
  snippet: 'tea',
  highlights: [],
  placeLabel: null,
  status: 'open',
  dueAt: null,
  createdAt: '2026-01-01T00:00:00Z',
  matchedIn: 'content',
}
const answer = (more: Partial<SearchByMeaningResponse> = {}): SearchByMeaningResponse => ({
  results: [],
  hasMore: false,
  semanticAvailable: true,
  ...more,
})
const off = answer({ semanticAvailable: false, unavailableReason: 'ai_off' })
const partialSources = ['unread_sources']

const cases: [string, Partial<MeaningFacts>, Partial<SearchFacts>, string][] = [
  ['nothing was typed', {}, { hasQuery: false }, 'idle'],
  ['notes were found, but the server failed', { isError: true }, { foundCount: 1 }, 'keyword-only'],
  [
    'notes were found by words and by meaning',
    {},
    { foundCount: 1, relatedCount: 1 },
    'keyword-plus-related',
  ],
  ['notes were found only by meaning', {}, { relatedCount: 1 }, 'no-exact-matches-with-related'],
  [
    'notes were found by meaning before this device answered',
    {},
    { relatedCount: 1, isSearchingLocal: true },
    'keyword-plus-related',
  ],
  [
    'notes were found by meaning while the library is still downloading',
    {},
    { relatedCount: 1, localFilling: true },
    'keyword-plus-related',
  ],
  ['this device is still searching', { isError: true }, { isSearchingLocal: true }, 'searching'],
  ['the search on this device failed', { isError: true }, { localFailed: true }, 'local-error'],
  ['the server hasn’t answered yet', { answer: undefined }, {}, 'searching-deeper'],
  ['the server failed', { isError: true }, {}, 'remote-error'],
  ['AI is off', { answer: off }, {}, 'remote-ai-off'],
  [
    'nothing was found, but the server is still reading a page',
    { answer: answer({ partialSources }) },
    {},
    'sources-unread',
  ],
  [
    'the server searched only some notes',
    { answer: answer({ partialSources: ['notes'] }) },
    {},
    'remote-error',
  ],
  ['this device is offline', { isAsked: false, isOnline: false }, {}, 'offline-no-local-match'],
  ['the word is too short to search by meaning', { isAsked: false }, {}, 'no-results'],
  [
    'nothing was found, but the library is still downloading',
    {},
    { localFilling: true },
    'library-filling',
  ],
  ['nothing was found anywhere', {}, {}, 'no-results'],
]
test.each(cases)('if %s, shows “$3”', (_name, meaning, facts, state) => {
  const semantic = semanticStateFrom({
    isAsked: true,
    isOnline: true,
    answer: answer(),
    isError: false,
    isFetching: false,
    ...meaning,
  })
  const nothing = { hasQuery: true, isSearchingLocal: false, localFailed: false, foundCount: 0 }
  const all = { ...nothing, relatedCount: 0, localFilling: false, semantic, ...facts }
  expect(searchScreenState(all)).toBe(state)
})

test.each([
  ['notes', ['notes'], /^Search could not finish/],
  ['pages', ['unread_sources'], /not have been fully read. Search covers/],
  [
    'notes and pages',
    ['notes', 'unread_sources'],
    /not have been fully read. Search also could not finish/,
  ],
])('says that %s weren’t searched completely', (_what, partialSources, wording) => {
  const found = answer({ results: [hit], partialSources })
  const facts = { isAsked: true, isOnline: true, answer: found, isError: false, isFetching: true }
  expect(semanticStatusLine(semanticStateFrom(facts))).toMatch(wording)
})
