import { writeStamp } from '@fendles/client/database/accountStamp'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { idFrom } from '@fendles/core/ids/recordId'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { connectPhoneClient, PhoneClientNotOpenError } from '../library/phoneClient'
import { getPref, getPrefs, PREF_KEYS, setPref } from './preferences'

vi.mock('../platform/database/olderLibrary', () => ({ olderFacts: undefined }))
vi.mock('../platform/device-storage/deviceFiles', () => {
  let text: string | null = null
  return {
    deviceFiles: {
      read: () => text,
      write: (_name: string, next: string) => {
        text = next
      },
      move: () => {},
    },
  }
})

const { mapType, themePreference } = PREF_KEYS

let client: LibraryClient
beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())
beforeEach(() => connectPhoneClient(null))

test('stores some preferences on the phone and all others in the open library', async () => {
  await setPref(themePreference, 'dark')
  expect(await getPref(mapType)).toBeNull()
  await expect(setPref(mapType, 'hybrid')).rejects.toThrow(PhoneClientNotOpenError)

  connectPhoneClient(client)
  await setPref(mapType, 'hybrid')
  expect(await getPref(mapType)).toBe('hybrid')
  expect(await getPrefs([mapType, themePreference, 'pref_home_face'])).toEqual(
    new Map([
      [mapType, 'hybrid'],
      [themePreference, 'dark'],
    ]),
  )

  connectPhoneClient(null)
  expect(await getPrefs([mapType, themePreference])).toEqual(new Map([[themePreference, 'dark']]))
})

test('stores nothing in a library that belongs to another account', async () => {
  connectPhoneClient(client)
  await client.db.writeTransaction((tx) => writeStamp(tx, idFrom('somebody-else')))
  await expect(setPref('pref_home_face', 'x')).rejects.toThrow('another account')
  expect(await getPref('pref_home_face')).toBeNull()
})
