import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createPhoneFacts, type OlderFacts } from './createPhoneFacts'
import { createPhoneFactsFile } from './phoneFactsFile'

const FILE = 'device-facts.json'
const NEXT = 'device-facts.json.next'
const none: OlderFacts = { read: () => null }

let folder: Map<string, string>
let isFull: boolean
beforeEach(() => {
  folder = new Map()
  isFull = false
})

function openStore(olderFacts?: OlderFacts) {
  const file = createPhoneFactsFile({
    read: (name) => folder.get(name) ?? null,
    write(name, text) {
      if (isFull) throw new Error('The phone is full.')
      folder.set(name, text)
    },
    move(from, to) {
      folder.set(to, folder.get(from) ?? '')
      folder.delete(from)
    },
  })
  return createPhoneFacts(file, olderFacts)
}

test('a restart keeps unknown settings and drops invalid ones', () => {
  folder.set(FILE, '{"later_fact":"x","owner_user_id":42,"pref_theme_preference":"light"}')
  const store = openStore()
  expect(store.get('owner_user_id')).toBeNull()

  store.set('pref_theme_preference', 'dark')
  store.set('pref_ground_preference', 'auto')
  store.remove('pref_ground_preference')
  expect(Object.fromEntries(folder)).toEqual({
    [FILE]: '{"later_fact":"x","pref_theme_preference":"dark"}',
  })
  expect(openStore().get('pref_theme_preference')).toBe('dark')
})

test('keeps changes that another window made', () => {
  const [one, other] = [openStore(), openStore()]
  expect([one.get('owner_user_id'), other.get('owner_user_id')]).toEqual([null, null])
  one.set('owner_user_id', 'a')
  other.set('pref_theme_preference', 'dark')
  expect([one.get('pref_theme_preference'), other.get('owner_user_id')]).toEqual(['dark', 'a'])
})

test('doesn’t change a setting that couldn’t be written', () => {
  const store = openStore()
  store.set('owner_user_id', 'a')
  isFull = true
  expect(() => store.set('owner_user_id', 'b')).toThrow('The phone is full.')
  expect(store.get('owner_user_id')).toBe('a')
})

test.each([
  ['reads the new settings after an interrupted write', { [NEXT]: '{"owner_user_id":"a"}' }, 'a'],
  [
    'keeps the old settings if a write was interrupted early',
    { [FILE]: '{"owner_user_id":"a"}', [NEXT]: '{"own' },
    'a',
  ],
  ['starts without settings if the file is damaged', { [FILE]: '[]' }, null],
  ['starts without settings if only a damaged temporary file exists', { [NEXT]: '{"own' }, null],
])('%s', (_what, files, owner) => {
  folder = new Map(Object.entries(files))
  expect(openStore().get('owner_user_id')).toBe(owner)
})

describe('settings of the older library', () => {
  const older: OlderFacts = {
    read: (name) => (name === 'pref_theme_preference' ? 'dark' : null),
  }

  test('are copied once, at the first start', () => {
    expect(openStore(older).get('pref_theme_preference')).toBe('dark')
    expect(folder.get(FILE)).toBe(
      '{"pref_theme_preference":"dark","_carried_from_old_database":"1"}',
    )
    openStore(older).remove('pref_theme_preference')
    expect(openStore(older).get('pref_theme_preference')).toBeNull()
  })

  test('are looked for only once, even if there are none', () => {
    expect(openStore(none).get('owner_user_id')).toBeNull()
    expect(folder.get(FILE)).toBe('{"_carried_from_old_database":"1"}')
  })

  test('never replace an existing file, even a damaged one', () => {
    folder.set(FILE, 'damaged')
    expect(openStore(older).get('pref_theme_preference')).toBeNull()
  })

  test('are read again if the library couldn’t be read the first time', () => {
    const read = vi.fn(older.read).mockImplementationOnce(() => {
      throw new Error('locked')
    })
    const store = openStore({ read })
    store.set('pref_testing_launch_counter', '1')
    expect(store.get('pref_theme_preference')).toBe('dark')
    expect(store.get('pref_testing_launch_counter')).toBe('1')
  })
})
