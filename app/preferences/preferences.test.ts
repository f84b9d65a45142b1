import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { expect, test } from 'vitest'
import { createDeviceStore } from './deviceFacts'
import {
  createPreferences,
  type OpenLibrary,
  PhoneClientNotOpenError,
  PREF_KEYS,
} from './preferences'

const { mapType, themePreference } = PREF_KEYS

test('the phone keeps its own preferences, the open library all others', async () => {
  let library: OpenLibrary | null = null
  const device = createDeviceStore({ read: () => null, write: () => {} })
  const preferences = createPreferences(device, () => library)

  await preferences.set(themePreference, 'dark')
  expect(await preferences.get(mapType)).toBeNull()
  await expect(preferences.set(mapType, 'hybrid')).rejects.toThrow(PhoneClientNotOpenError)

  const db = await openTestLibrary()
  library = { db, userId: TEST_USER }
  await preferences.set(mapType, 'hybrid')
  expect(await preferences.get(mapType)).toBe('hybrid')
  expect(await preferences.getAll([mapType, themePreference, 'pref_home_face'])).toEqual(
    new Map([
      [mapType, 'hybrid'],
      [themePreference, 'dark'],
    ]),
  )

  library = null
  expect(await preferences.getAll([mapType, themePreference])).toEqual(
    new Map([[themePreference, 'dark']]),
  )
  await db.close()
})
