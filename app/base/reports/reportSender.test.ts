import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createReportSender } from './reportSender'

const post = vi.fn<typeof fetch>()
const sent = () =>
  post.mock.calls.map(([, request]) =>
    JSON.parse(String(request?.body)).reports.map(({ name }: { name: string }) => name),
  )

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', post.mockReset().mockResolvedValue(new Response()))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('sends reports in batches, and failed ones with the next batch', async () => {
  const send = createReportSender('https://reports.example/')
  post.mockRejectedValueOnce(new TypeError('offline'))
  send({ name: 'a' })
  send({ name: 'b' })
  await vi.runAllTimersAsync()
  send({ name: 'c' })
  await vi.runAllTimersAsync()
  expect(sent()).toEqual([
    ['a', 'b'],
    ['a', 'b', 'c'],
  ])
})

test('removes text in quotation marks, because errors quote what people wrote', async () => {
  const send = createReportSender('https://reports.example/')
  const name = 'Couldn’t save “Call “Mum”\nabout X” · it has changed since'
  send({ name, log: [{ cause: 'SyntaxError: Unexpected token, "Call Mum" is not valid JSON' }] })
  await vi.runAllTimersAsync()
  expect(sent()).toEqual([['Couldn’t save “…” · it has changed since']])
  expect(post.mock.lastCall?.[1]?.body).not.toContain('Mum')
})

test('sends nothing without an address', async () => {
  createReportSender(null)({ name: 'a' })
  await vi.runAllTimersAsync()
  expect(post).not.toHaveBeenCalled()
})
