import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  readClientState,
  readClientStates,
  readClientStatesWithPrefix,
} from '../database/clientState'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import {
  assertDeviceStateName,
  changeDeviceState,
  DeviceStateNameError,
  removeDeviceState,
  writeDeviceState,
} from './deviceState'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

test.each([
  ['schema', 'reserved'],
  ['schemas', 'free'],
  ['account_name', 'free'],
  ['task-actions-open', 'reserved'],
  ['capture', 'free'],
  ['capture-x', 'reserved'],
  ['pref_theme', 'free'],
])('the name %s is %s', (name, status) => {
  const check = expect(() => assertDeviceStateName(name))
  if (status === 'reserved') check.toThrow(DeviceStateNameError)
  else check.not.toThrow()
})

test('saves all values of a change or none, and never in another account’s library', async () => {
  const change = changeDeviceState(db, TEST_USER, async (state) => {
    await state.set('pref_a', '1')
    await state.remove('schema')
  })
  await expect(change).rejects.toThrow('"schema" is a name the client keeps for itself')
  for (const stranger of [idFrom<AccountId>('someone-else'), idFrom<AccountId>('')]) {
    const write = writeDeviceState(db, stranger, 'pref_a', '1')
    await expect(write).rejects.toThrow('This library belongs to another account.')
  }
  expect(await readClientState(db, 'pref_a')).toBeNull()

  await writeDeviceState(db, null, 'pref_a', '1')
  await writeDeviceState(db, TEST_USER, 'pref_a', '2')
  expect(await readClientState(db, 'pref_a')).toBe('2')
  await removeDeviceState(db, TEST_USER, 'pref_a')
  expect(await readClientState(db, 'pref_a')).toBeNull()
})

test('reads many names in batches, and treats “_” in a prefix as plain text', async () => {
  for (const name of ['a_b', 'ab', 'a_1']) await writeDeviceState(db, null, name, name)
  const reads = vi.spyOn(db, 'getAll')
  const names = [...Array.from({ length: 999 }, (_, n) => `n${n}`), 'ab']
  expect(await readClientStates(db, names)).toEqual(new Map([['ab', 'ab']]))
  expect(reads.mock.calls.map(([, params]) => params?.length)).toEqual([400, 400, 200])
  expect([...(await readClientStatesWithPrefix(db, 'a_')).keys()].sort()).toEqual(['a_1', 'a_b'])
})
