import { buildSearchIndex } from '@fendles/client/database/searchIndex'
import { openTestLibrary, type TestLibrary } from '@fendles/client/database/testLibrary'
import { addRows, noteRow } from '@fendles/client/database/testRows'
import { notes } from '@fendles/core/schema/notes'
import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { usageEvents } from '../../base/reports/usageEvents'
import { HERE, SEARCH_PAGE, searchHereQuery } from './searchQueries'

vi.mock('../../base/api/api', () => ({ api: {} }))
vi.mock('../../base/reports/usageEvents', () => ({ usageEvents: { track: vi.fn() } }))

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, notes, [noteRow({ id: 'soup', content: 'Tomato soup' })])
  await buildSearchIndex(db, 'built')
})
afterAll(() => db.close())

test('who types on is answered once, and hears of later changes', async () => {
  const queries = new QueryClient()
  const ask = (text: string) => searchHereQuery({ db }, { text }, SEARCH_PAGE)
  const observer = new QueryObserver(queries, ask('t'))
  const stop = observer.subscribe(() => {})
  for (const text of ['to', 'tom', 'toma']) observer.setOptions(ask(text))
  const found = () => observer.getCurrentResult().data?.notes.total
  await expect.poll(found).toBe(1)

  await addRows(db, notes, [noteRow({ id: 'salad', content: 'Tomato salad' })])
  await queries.invalidateQueries({ queryKey: HERE })
  expect(found()).toBe(2)
  expect(vi.mocked(usageEvents.track).mock.calls).toEqual([
    ['search_ran', { duration_ms: expect.any(Number), result_count: 1, query_length: 4 }],
  ])
  stop()
})
