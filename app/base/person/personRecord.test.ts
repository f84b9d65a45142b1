import type { Person, UpdatePersonRequest } from '@fendles/core/wire/person'
import { MutationObserver, QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, test, vi } from 'vitest'
import { api } from '../api/api'
import { ME_QUERY_KEY, meQuery, personChange, withChange } from './personRecord'

vi.mock('../api/api', () => ({ api: { getMe: vi.fn(), updatePerson: vi.fn() } }))

const person: Person = {
  thirdPartyAiConsent: null,
  librarianEnabled: true,
  autonomy: {
    descriptions: 'auto',
    refiles: 'auto',
    merges: 'propose',
    deletes: 'propose',
    newFendles: 'auto',
  },
  remindTasks: true,
  remindMorningHour: 8,
  remindPlannedDay: true,
  remindDeadline: true,
  musicProvider: 'spotify',
  recipeUnits: null,
}

let cache: QueryClient
let stored: Person
beforeEach(() => {
  cache = new QueryClient()
  stored = person
  vi.mocked(api.getMe).mockImplementation(async () => stored)
  vi.mocked(api.updatePerson).mockImplementation(async (change: UpdatePersonRequest) => {
    stored = { ...stored, ...change } as Person
    return stored
  })
})

const cached = () => cache.getQueryData<Person>(ME_QUERY_KEY)
const change = (librarianEnabled: boolean) =>
  new MutationObserver(cache, personChange).mutate({ librarianEnabled })

test('sends changes in order, and ignores a read that started before them', async () => {
  await cache.fetchQuery(meQuery)
  let finishRead = (_person: Person) => {}
  vi.mocked(api.getMe).mockReturnValueOnce(
    new Promise((resolve) => {
      finishRead = resolve
    }),
  )
  const reading = cache.refetchQueries({ queryKey: ME_QUERY_KEY })
  await Promise.all([change(false), change(true), change(false)])
  finishRead(person)
  await reading
  expect(
    vi.mocked(api.updatePerson).mock.calls.map(([{ librarianEnabled }]) => librarianEnabled),
  ).toEqual([false, true, false])
  expect(cached()?.librarianEnabled).toBe(false)
})

test('ignores a response that arrives after the sign-out', async () => {
  await cache.fetchQuery(meQuery)
  const changing = change(false)
  cache.clear()
  stored = { ...person, musicProvider: 'apple_music' }
  const next = await cache.fetchQuery(meQuery)
  await changing
  expect(cached()).toBe(next)
})

test('changes each of the Librarian’s permissions separately', () => {
  const { autonomy } = withChange(person, { autonomy: { refiles: 'propose' } })
  expect(autonomy).toEqual({ ...person.autonomy, refiles: 'propose' })
  const unknown = { ...person, autonomy: undefined }
  expect(withChange(unknown, { autonomy: { refiles: 'propose' } })).toEqual(unknown)
})
