import { openTestClient } from '@fendles/client/library/testClient'
import type { Person } from '@fendles/core/wire/person'
import { onlineManager } from '@tanstack/react-query'
import { afterEach, expect, test, vi } from 'vitest'
import { api } from '../api/api'
import { getMessageSnapshot } from '../frame/appMessage'
import { queryClient } from '../library/queryClient'
import { learnAiConsent } from './aiConsent'
import { storePersonRecord } from './storePersonRecord'
import { voiceMayStart } from './voiceGate'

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

/** Starts the app again. Null means that it is offline. */
function restart(answer: Person | null): void {
  queryClient.clear()
  onlineManager.setOnline(answer !== null)
  vi.mocked(api.getMe).mockImplementation(async () => {
    if (!answer) throw new Error('offline')
    return answer
  })
}
afterEach(() => restart(person))

test('a recording may start offline if AI was allowed when the app was last online', async () => {
  const library = await openTestClient()
  restart(null)
  await learnAiConsent(library)
  expect(voiceMayStart()).toBe(false)
  expect(getMessageSnapshot()?.text).toMatch('needs a connection first')

  restart(person)
  const stop = storePersonRecord(library)
  await learnAiConsent(library)
  expect(voiceMayStart()).toBe(true)
  stop()

  restart(null)
  await learnAiConsent(library)
  expect(voiceMayStart()).toBe(true)
  await library.close()
})

test('a recording can’t start if AI is off', async () => {
  const library = await openTestClient()
  restart({ ...person, thirdPartyAiConsent: 'declined' })
  await learnAiConsent(library)
  expect(voiceMayStart()).toBe(false)
  expect(getMessageSnapshot()?.action?.label).toBe('Open Settings')
  await library.close()
})
