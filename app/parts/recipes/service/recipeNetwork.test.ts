import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import type { RecipeNetwork } from '@fendles/core/recipes/service/recipeNetwork'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'

let answer: { status: number; body: string }
let requests: string[]
let server: Server
let network: RecipeNetwork
let connect: (client: LibraryClient | null) => void

const library = {} as LibraryClient
const recipe = idFrom('recipe')
const jobId = newId()

beforeAll(async () => {
  server = createServer((request, response) => {
    requests.push(`${request.method} ${request.url}`)
    response.writeHead(answer.status).end(answer.body)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  vi.stubEnv('EXPO_PUBLIC_API_URL', `http://127.0.0.1:${port}`)
  connect = (await import('@fendles/app/base/library/phoneClient')).connectPhoneClient
  connect(library)
  network = (await import('./recipeNetwork')).openRecipeNetwork()
})

beforeEach(() => {
  requests = []
  connect(library)
})

afterAll(() => {
  connect(null)
  server.close()
  vi.unstubAllEnvs()
})

function answerWith(status: number, body: unknown) {
  answer = { status, body: typeof body === 'string' ? body : JSON.stringify(body) }
}

const consent = { error: 'ai_consent_required' }
const read = () => network.readSource(recipe, { itemId: newId(), idempotencyKey: newId() })
const job = { jobId, status: 'queued', issues: [], error: null, recipes: [] }

test.each<[what: string, ask: () => Promise<unknown>, number, body: unknown, result: unknown]>([
  ['a new job', read, 200, job, job],
  ['a job that is already running', read, 409, { status: 'already_running', jobId }, { jobId }],
  [
    'an unavailable source',
    read,
    503,
    { status: 'source_unavailable' },
    { status: 'source_unavailable' },
  ],
  ['missing AI consent', read, 403, consent, { status: 'consent_required' }],
  ['a missing recipe', read, 404, { error: 'not_found' }, { status: 'not_found' }],
  [
    'an older recipe that changed',
    () => network.adoptOlder(recipe, { expected: {} as never }),
    ...([409, { status: 'changed' }, { status: 'changed' }] as const),
  ],
  ['a running reread', () => reread(), 200, { status: 'running', jobId }, { status: 'running' }],
  ['a reread without a job id', () => reread(), 200, { status: 'queued' }, { status: 'failed' }],
  ['a reread without AI consent', () => reread(), 403, consent, { status: 'consent_required' }],
  [
    'a reread that gets an error page',
    () => reread(),
    502,
    '<html>',
    { status: 'failed', jobId: null },
  ],
  [
    'a step without a clip',
    () => clip(),
    404,
    { status: 'no_verified_range' },
    { status: 'not_found' },
  ],
  ['a broken clip', () => clip(), 500, '', { status: 'media_unavailable' }],
])('returns a result for %s', async (_what, ask, status, body, result) => {
  answerWith(status, body)
  expect(await ask()).toMatchObject(result as object)
})

const reread = () => network.reread(recipe, { idempotencyKey: newId() })
const clip = () => network.stepClip({ recipeId: recipe, revisionId: 'version', stepId: 'step' })

test.each([
  ['a server error', 500, { status: 'not_found' }, 'The recipe request did not finish.'],
  [
    'a response that isn’t JSON',
    200,
    '<html>',
    'The recipe service returned an unreadable response.',
  ],
  ['an unknown status', 200, { status: 'asleep' }, 'The recipe service returned an unreadable'],
])('reading a source throws a readable error for %s', async (_what, status, body, words) => {
  answerWith(status, body)
  await expect(read()).rejects.toThrow(words)
})

test('searches foods by name, and skips invalid results', async () => {
  expect(await network.searchFoods('  ')).toEqual([])
  expect(requests).toEqual([])
  const source = { dataset: 'Table', version: '1', url: '' }
  const per100g = { calories: 40, protein: 1, carbs: 9, fat: null }
  const onion = { id: 1, name: 'Onion', source, per100g, portions: [] }
  answerWith(200, { foods: [{ ...onion, portions: undefined }, onion] })
  expect(await network.searchFoods(' red onion')).toEqual([onion])
  expect(requests).toEqual(['GET /v1/entities/foods/search?q=red+onion'])
})

test('throws once another library is open, and sends no more requests', async () => {
  answerWith(200, job)
  const answered = read()
  connect({} as LibraryClient)
  await expect(answered).rejects.toThrow('The account changed')
  requests = []
  await expect(read()).rejects.toThrow('The account changed')
  expect(requests).toEqual([])
})
