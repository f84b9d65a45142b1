import { openTestLibrary, TEST_USER, type TestLibrary } from '@fendles/client/database/testLibrary'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { PhoneClientNotOpenError, setOpenLibrary } from '../library/openLibrary'
import { getPref, getPrefs, PREF_KEYS, setPref } from './preferences'

vi.mock('../platform/deviceFiles', () => ({
  deviceFiles: { read: () => null, write: () => {}, replace: () => {} },
}))

const { mapType, themePreference } = PREF_KEYS

let db: TestLibrary
beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())
beforeEach(() => setOpenLibrary(null))

test('the phone keeps its own preferences, the open library all others', async () => {
  await setPref(themePreference, 'dark')
  expect(await getPref(mapType)).toBeNull()
  await expect(setPref(mapType, 'hybrid')).rejects.toThrow(PhoneClientNotOpenError)

  setOpenLibrary({ db, userId: TEST_USER })
  await setPref(mapType, 'hybrid')
  expect(await getPref(mapType)).toBe('hybrid')
  expect(await getPrefs([mapType, themePreference, 'pref_home_face'])).toEqual(
    new Map([
      [mapType, 'hybrid'],
      [themePreference, 'dark'],
    ]),
  )

  setOpenLibrary(null)
  expect(await getPrefs([mapType, themePreference])).toEqual(new Map([[themePreference, 'dark']]))
})

test('a library that belongs to another account keeps nothing', async () => {
  setOpenLibrary({ db, userId: 'somebody-else' })
  await expect(setPref('pref_home_face', 'x')).rejects.toThrow('another account')
  expect(await getPref('pref_home_face')).toBeNull()
})
