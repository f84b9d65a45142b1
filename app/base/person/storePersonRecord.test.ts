import { openTestClient } from '@fendles/client/library/testClient'
import { Sql } from '@fendles/core/schema/sql'
import type { Person } from '@fendles/core/wire/person'
import { QueryClient } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { api } from '../api/api'
import { meQuery } from './personRecord'
import { storePersonRecord } from './storePersonRecord'

vi.mock('../api/api', () => ({ api: { getMe: vi.fn() } }))
vi.mock('../platform/device-storage/deviceFiles', () => ({ deviceFiles: {} }))
vi.mock('../platform/database/olderLibrary', () => ({ olderFacts: undefined }))
vi.mock('@fendles/design/motion/haptics')
vi.mock('expo-router', () => ({ router: {} }))

const person: Person = {
  thirdPartyAiConsent: 'allowed',
  librarianEnabled: true,
  remindTasks: true,
  remindMorningHour: 8,
  remindPlannedDay: true,
  remindDeadline: true,
  musicProvider: 'spotify',
  recipeUnits: null,
}

test('remembers the settings for offline use only after the person has answered the question about AI', async () => {
  const library = await openTestClient()
  async function openWith(answer: () => Promise<Person>): Promise<Person | undefined> {
    vi.mocked(api.getMe).mockImplementation(answer)
    const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
    const stop = storePersonRecord(library, cache)
    await library.db.get(Sql`SELECT 1`)
    await expect.poll(() => cache.getQueryState(meQuery.queryKey)?.fetchStatus).toBe('idle')
    stop()
    return cache.getQueryData(meQuery.queryKey)
  }
  const offline = () => openWith(() => Promise.reject(new Error('offline')))
  const later = { ...person, remindMorningHour: 6 }

  expect(await openWith(async () => ({ ...person, thirdPartyAiConsent: null }))).toBeDefined()
  expect(await offline()).toBe(undefined)
  for (const answer of [person, later]) {
    expect(await openWith(async () => answer)).toEqual(answer)
    await expect.poll(offline).toEqual(answer)
  }
  await library.close()
})
