import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { postInPieces } from '../testPieces'
import { startTestServer, type TestServer } from '../testServer'
import { openImporter } from './testImporter'

const MAX_TURN_MS = 100

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const list = (length: number, text: (n: number) => string) =>
  Array.from({ length }, (_, n) => JSON.stringify({ text: text(n) })).join()

test.each([
  // Storing a single note this long can block the server for more than `MAX_TURN_MS`. So the limit
  // is 200 ms here, which is enough for one such note, but not for two in a row.
  ['notes as long as books', 200, 200, () => list(15, (n) => `${n} ${'word\n'.repeat(700_000)}`)],
  ['short notes', 200, MAX_TURN_MS, () => list(20_000, (n) => `Note ${n}`)],
  [
    'a note with millions of JSON values',
    400,
    MAX_TURN_MS,
    () => `{"text":"a","x":[${'{},'.repeat(5e6)}{}]}`,
  ],
  ['nothing but brackets', 400, MAX_TURN_MS, () => '[{'.repeat(5e6)],
])('handles an upload of %s without blocking the server', async (_what, status, maxMs, notes) => {
  const anna = await openImporter(server)
  const { code } = await anna.newCode()
  const body = Buffer.from(`{"code":"${code}","notes":[${notes()}]}`)
  const longest = await longestWait(async () => {
    const answer = await postInPieces(server.url + paths.imports.upload, body)
    expect(answer.status).toBe(status)
  })
  expect(longest).toBeLessThan(maxMs)
})

test('imports 5,000 notes without blocking the server', async () => {
  const anna = await openImporter(server)
  const words = 'Rye flour, water and a hot oven. '.repeat(20)
  const sent = Array.from({ length: 5000 }, (_, n) => ({
    text: `${n} ${words}`,
    folder: `${n % 50}`,
  }))
  const id = await anna.receive(...sent)
  const longest = await longestWait(async () => {
    await anna.commit(id)
    // `importEnded` doesn't read the 5,000 notes, which would itself block the server.
    await anna.importEnded(id)
  })
  expect(longest).toBeLessThan(MAX_TURN_MS)
})
