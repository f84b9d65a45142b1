import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  changeFacts,
  readFact,
  readFacts,
  readFactsWithPrefix,
  removeFact,
  writeFact,
} from './libraryFacts'
import { connectPhoneClient, PhoneClientNotOpenError } from './phoneClient'

let client: LibraryClient
beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())

test('facts lie in the open library, and change together or not at all', async () => {
  await expect(readFact('seen')).rejects.toThrow(PhoneClientNotOpenError)
  connectPhoneClient(client)
  await writeFact('seen_%', '1')
  await writeFact('seen_x', '2')
  expect(await readFactsWithPrefix('seen_%')).toEqual(new Map([['seen_%', '1']]))

  const half = changeFacts(async (facts) => {
    await facts.set('seen_x', '3')
    await facts.set('schema', 'not ours')
  })
  await expect(half).rejects.toThrow('keeps for itself')
  await removeFact('seen_%')
  expect(await readFacts(['seen_%', 'seen_x'])).toEqual(new Map([['seen_x', '2']]))
})
