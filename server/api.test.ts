import { paths } from '@fendles/core/wire/paths'
import { personSchema } from '@fendles/core/wire/person'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestServer, type TestPerson, type TestServer } from './testServer'

let server: TestServer
let anna: TestPerson
const output: string[] = []

beforeEach(async () => {
  output.length = 0
  vi.spyOn(console, 'log').mockImplementation((line) => void output.push(line))
  server = await startTestServer({ log: true })
  anna = await server.person('anna')
})

afterEach(async () => {
  await server.stop()
  vi.restoreAllMocks()
})

test('logs one line for each request, without line breaks or secrets from its address', async () => {
  await fetch(`${server.url}/x%0aCode%20for%20eva:%20123456?permission=secret`)
  expect(output).toEqual([
    expect.stringMatching(/^GET \/x%0aCode%20for%20eva:%20123456 \d+ \d+ ms$/),
  ])
})

test('an address that only newer servers know is answered with “not built”', async () => {
  const answer = await anna.ask('/v1/tomorrow')
  expect([answer.status, (await answer.json()).error]).toEqual([501, 'not_built'])
})

test('without a public address in the settings, devices sync with the address they already use', async () => {
  const url = server.url.replace('localhost', '127.0.0.1')
  const answer = await fetch(url + paths.sync.token, {
    method: 'POST',
    headers: await anna.getHeaders(),
  })
  expect((await answer.json()).endpoint).toBe(`${url}/sync-engine`)
})

test('prevents caching of responses with personal data', async () => {
  for (const path of [paths.me.person, `${paths.me.export}?format=json`]) {
    expect((await anna.ask(path)).headers.get('cache-control')).toBe('no-store')
  }
})

test('refuses a body that is too large, with or without a Content-Length', async () => {
  const body = JSON.stringify({ emailAddress: 'x'.repeat(1024 * 1024), password: '' })
  const url = `${server.url}/auth/sign-in`
  const chunks = new Blob([body]).stream()
  const unannounced: RequestInit & { duplex: 'half' } = {
    method: 'POST',
    body: chunks,
    duplex: 'half',
  }
  expect((await fetch(url, { method: 'POST', body })).status).toBe(413)
  expect((await fetch(url, unannounced)).status).toBe(413)
})

test('changes only the given settings of the Librarian, and never lets it merge without approval', async () => {
  await anna.ask(paths.me.autonomy, {
    method: 'PATCH',
    body: { refiles: 'propose', merges: 'auto' },
  })
  expect((await (await anna.ask(paths.me.person)).json()).autonomy).toEqual({
    descriptions: 'auto',
    refiles: 'propose',
    merges: 'propose',
    deletes: 'propose',
    newFendles: 'auto',
  })
})

test('stores the setting for suggesting nested fendles', async () => {
  const answer = await anna.ask(paths.me.aiPrefs, {
    method: 'PATCH',
    body: { aiSuggestSubcategories: false },
  })
  const other = await anna.ask(paths.me.person)
  for (const record of [answer, other])
    expect(personSchema.parse(await record.json()).aiSuggestSubcategories).toBe(false)
})
