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

test('stores settings in the open library, and changes several at once or none of them', async () => {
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

test('returns a new value while it is being written, and the old one if that fails', async () => {
  connectPhoneClient(client)
  await writeFact('place', 'top')
  const { promise: downloadEnd, resolve: endDownload } = Promise.withResolvers<void>()
  const download = client.db.writeTransaction(() => downloadEnd)
  const writes = [writeFact('place', 'middle'), writeFact('place', 'end'), removeFact('seen_x')]
  const refused = writeFact('schema', 'not ours')
  expect(await readFact('place')).toBe('end')
  expect(await readFacts(['place', 'seen_x'])).toEqual(new Map([['place', 'end']]))
  endDownload()
  await expect(refused).rejects.toThrow('keeps for itself')
  await Promise.all([download, ...writes])
  expect(await readFact('place')).toBe('end')
  expect(await readFact('schema')).not.toBe('not ours')
})
