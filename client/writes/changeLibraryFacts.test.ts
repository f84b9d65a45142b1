import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  readLibraryFact,
  readLibraryFacts,
  readLibraryFactsWithPrefix,
} from '../database/libraryFactTable'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { changeLibraryFacts } from './changeLibraryFacts'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

const write = (name: string, value: string | null, userId: AccountId | null = TEST_USER) =>
  changeLibraryFacts({ db, userId }, (facts) => facts.set(name, value))

test.each([
  ['schema', 'reserved'],
  ['schemas', 'free'],
  ['account_name', 'free'],
  ['task-actions-open', 'reserved'],
  ['capture', 'free'],
  ['capture-x', 'reserved'],
  ['pref_theme', 'free'],
])('the name %s is %s', async (name, status) => {
  if (status === 'free') await write(name, '1')
  else await expect(write(name, '1')).rejects.toThrow(`"${name}" is a name the client keeps`)
})

test('saves all values of a change or none, and never in another account’s library', async () => {
  const change = changeLibraryFacts({ db, userId: TEST_USER }, async (facts) => {
    await facts.set('pref_a', '1')
    await facts.set('schema', null)
  })
  await expect(change).rejects.toThrow('"schema" is a name the client keeps for itself')
  for (const stranger of [idFrom<AccountId>('someone-else'), idFrom<AccountId>(''), null]) {
    const refused = write('pref_a', '1', stranger)
    await expect(refused).rejects.toThrow('This library belongs to another account.')
  }
  expect(await readLibraryFact(db, 'pref_a')).toBeNull()

  await write('pref_a', '1')
  await write('pref_a', '2')
  expect(await readLibraryFact(db, 'pref_a')).toBe('2')
  await write('pref_a', null)
  expect(await readLibraryFact(db, 'pref_a')).toBeNull()
})

test('reads many names in batches, and treats “_” in a prefix as plain text', async () => {
  for (const name of ['a_b', 'ab', 'a_1']) await write(name, name)
  const reads = vi.spyOn(db, 'getAll')
  const names = [...Array.from({ length: 999 }, (_, n) => `n${n}`), 'ab']
  expect(await readLibraryFacts(db, names)).toEqual(new Map([['ab', 'ab']]))
  expect(reads.mock.calls.map(([, params]) => params?.length)).toEqual([400, 400, 200])
  expect([...(await readLibraryFactsWithPrefix(db, 'a_')).keys()].sort()).toEqual(['a_1', 'a_b'])
})
