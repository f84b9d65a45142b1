import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { MutationObserver, QueryClient } from '@tanstack/react-query'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { clearMessage, getMessageSnapshot } from '../frame/appMessage'
import { connectPhoneClient } from '../library/phoneClient'
import { type BoolSetter, boolPrefChange } from './boolPrefChange'
import { getPref, setPref } from './preferences'
import { prefQueryKey } from './prefQuery'

vi.mock('../platform/deviceFiles', () => ({ deviceFiles: {} }))
vi.mock('../platform/olderLibrary', () => ({ olderFacts: undefined }))
vi.mock('@fendles/design/motion/haptics')

const NAME = 'pref_ai_suggest_subcategories'
const queryKey = prefQueryKey(NAME)

let client: LibraryClient
let cache: QueryClient
beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())
beforeEach(async () => {
  clearMessage()
  connectPhoneClient(client)
  await setPref(NAME, '0')
  cache = new QueryClient()
  await cache.fetchQuery({ queryKey, queryFn: () => getPref(NAME) })
})

const shown = () => cache.getQueryData(queryKey)
const store: BoolSetter = (on) => setPref(NAME, on ? '1' : '0')
const turn = (on: boolean, setter: BoolSetter) =>
  new MutationObserver(cache, boolPrefChange(NAME, setter)).mutate(on)

test('the switch moves before the change is stored', async () => {
  let shownMeanwhile: unknown
  await turn(true, async (on) => {
    shownMeanwhile = shown()
    await store(on)
  })
  expect([shownMeanwhile, shown(), await getPref(NAME)]).toEqual(['1', '1', '1'])
  expect(getMessageSnapshot()).toBeNull()
})

test('a failed change puts the switch back and says so', async () => {
  await expect(turn(true, () => Promise.reject(new Error('offline')))).rejects.toThrow('offline')
  expect(shown()).toBe('0')
  expect(getMessageSnapshot()).toMatchObject({
    kind: 'failure',
    text: 'Couldn’t save that change',
    action: null,
  })
})

test('the first of two quick changes does not move the switch back', async () => {
  let shownMeanwhile: unknown
  const first = turn(true, store)
  await turn(false, async (on) => {
    await first
    shownMeanwhile = shown()
    await store(on)
  })
  expect([shownMeanwhile, shown(), await getPref(NAME)]).toEqual(['0', '0', '0'])
})
