import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readFact, writeFact } from './libraryFacts'
import { connectPhoneClient, PhoneClientNotOpenError } from './phoneClient'

let client: LibraryClient
beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())

test('stores facts in the open library', async () => {
  await expect(readFact('seen')).rejects.toThrow(PhoneClientNotOpenError)
  await expect(writeFact('seen', '1')).rejects.toThrow(PhoneClientNotOpenError)
  connectPhoneClient(client)
  await writeFact('seen', '1')
  expect(await readFact('seen')).toBe('1')
  await writeFact('seen', null)
  expect(await readFact('seen')).toBeNull()
})

test('returns a new value while it is being written, and the old one if that fails', async () => {
  connectPhoneClient(client)
  await writeFact('place', 'top')
  await writeFact('seen', '1')
  const { promise: downloadEnd, resolve: endDownload } = Promise.withResolvers<void>()
  const download = client.db.writeTransaction(() => downloadEnd)
  const writes = [writeFact('place', 'middle'), writeFact('place', 'end'), writeFact('seen', null)]
  const refused = writeFact('schema', 'not ours')
  expect(await readFact('place')).toBe('end')
  expect(await readFact('seen')).toBeNull()
  endDownload()
  await expect(refused).rejects.toThrow('keeps for itself')
  await Promise.all([download, ...writes])
  expect(await readFact('place')).toBe('end')
  expect(await readFact('schema')).not.toBe('not ours')
})
