import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import type { Person } from '@fendles/core/wire/person'
import { QueryClient } from '@tanstack/react-query'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { api } from '../api/api'
import { readFact } from '../library/libraryFacts'
import { PREF_KEYS } from '../preferences/preferences'
import { aiConsentInCache, learnAiConsent, rememberedAiConsent, storeAiConsent } from './aiConsent'
import { voiceMicDecision } from './voiceGate'

vi.mock('../api/api', () => ({ api: { getMe: vi.fn() } }))
vi.mock('../platform/device-storage/deviceFiles', () => ({ deviceFiles: {} }))
vi.mock('../platform/database/olderLibrary', () => ({ olderFacts: undefined }))
vi.mock('@fendles/design/motion/haptics')
vi.mock('expo-router', () => ({ router: {} }))

let library: LibraryClient
let stop = () => {}
beforeAll(async () => {
  library = await openTestClient()
})
afterAll(() => library.close())
beforeEach(() => vi.mocked(api.getMe).mockReset())
afterEach(() => stop())

function open(answer: () => Promise<Partial<Person>>): void {
  vi.mocked(api.getMe).mockImplementation(answer as () => Promise<Person>)
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
  stop = storeAiConsent(library, cache)
}
const offline = () => Promise.reject(new Error('offline'))

test('remembers the AI consent offline, and forgets it when the library closes', async () => {
  open(async () => ({ thirdPartyAiConsent: 'allowed' }))
  const stored = () => readFact(PREF_KEYS.aiConsentLastKnown, library)
  await expect.poll(stored).toBe('allowed')
  expect(rememberedAiConsent()).toBe('allowed')
  stop()
  expect(rememberedAiConsent()).toBe('unknown')

  await learnAiConsent(library)
  expect(rememberedAiConsent()).toBe('allowed')
  open(offline)
  stop()
  await stored() // Also waits for the read that `open` started.
  expect(rememberedAiConsent()).toBe('unknown')

  open(offline)
  await expect.poll(rememberedAiConsent).toBe('allowed')
  stop()

  open(async () => ({ thirdPartyAiConsent: null }))
  await expect.poll(rememberedAiConsent).toBe('off')
})

test('waits for the server’s answer right after the first sign-in', async () => {
  const fresh = await openTestClient()
  vi.mocked(api.getMe).mockResolvedValue({ thirdPartyAiConsent: 'allowed' } as Person)
  await learnAiConsent(fresh)
  expect(aiConsentInCache()).toBe('allowed')
  await fresh.close()
})

test.each([
  ['allowed', 'off', 'allowed'],
  ['off', 'allowed', 'ai_off'],
  ['unknown', 'allowed', 'allowed'],
  ['unknown', 'off', 'ai_off'],
  ['unknown', 'unknown', 'ai_unknown'],
] as const)(
  'if the server says %s and the phone remembers %s, the microphone decision is %s',
  (live, last, decision) => {
    expect(voiceMicDecision(live, last)).toBe(decision)
  },
)
