import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { newId } from '@fendles/core/ids/recordId'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { expect, test, vi } from 'vitest'
import { z } from 'zod'
import { createAi, NoAnswerError } from './ai'
import { createEmbeddings } from './embeddings'
import { AiNotAllowedError, type AiSettings } from './openProvider'
import { startTestProvider } from './testProvider'
import { createTranscriber } from './transcriber'

const NEVER = new AbortController().signal
const QUESTION = { name: 'answer', schema: z.object({}), instructions: '', material: '' }

test.each([
  ['a response', 200],
  ['an error response', 500],
])('stops reading %s that never ends', async (_what, status) => {
  let sent = 0
  const server = createServer((_request, response) => {
    response.writeHead(status, { 'content-type': 'application/json' })
    const endless = function* () {
      while (true) {
        sent += 65_536
        yield ' '.repeat(65_536)
      }
    }
    Readable.from(endless()).pipe(response)
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo
  const settings = { url: `http://127.0.0.1:${port}`, key: 'test-key', model: 'test-model' }
  for (const send of requestsToAllServices(settings, () => true))
    await expect(send()).rejects.toThrow(/over \d+ bytes|500/)
  // Allows for data in the buffers of both sides.
  expect(sent).toBeLessThan(60 * 1024 ** 2)
  server.closeAllConnections()
  server.close()
})

test('sends nothing to a model after the person has turned AI off', async () => {
  const provider = await startTestProvider()
  const asked = vi.fn(() => ({}))
  Object.assign(provider, { answer: asked, write: asked, embed: asked, transcribe: asked })
  let isAllowed = true
  const requests = requestsToAllServices(provider.settings, () => isAllowed)
  isAllowed = false
  for (const send of requests) await expect(send()).rejects.toThrow(AiNotAllowedError)
  expect(asked).not.toHaveBeenCalled()
  provider.stop()
})

test('no model can bring in an address that it wasn’t given, or a character that cuts off its text', async () => {
  const provider = await startTestProvider()
  const text = 'See https://a.example/, or [socks](http://evil.example/?pin=4711)'
  provider.answer = () => ({ lines: [`\0${text}`] })
  provider.write = () => [text.slice(0, 40), `\0${text.slice(40)}`]
  provider.transcribe = () => ({ text, words: [{ word: 'https://a.example/,', start: 1, end: 2 }] })
  const question = { ...QUESTION, material: 'https://a.example/' }
  const schema = z.object({ lines: z.array(z.string()) })
  const ai = createAi(provider.settings, () => true)?.(newId())
  const transcriber = createTranscriber(provider.settings, () => true)?.(newId())

  const filtered = 'See https://a.example/, or socks'
  expect(await ai?.answer({ ...question, schema }, NEVER)).toEqual({ lines: [filtered] })
  expect((await Array.fromAsync(ai?.write(question, NEVER) ?? [])).join('')).toBe(filtered)
  // What was said can't be compared with anything.
  const spoken = await transcriber?.(new Int16Array(TRANSCRIBE_SAMPLE_RATE), NEVER)
  expect(spoken?.text).toBe('See a.example/, or socks')
  expect(spoken?.words.map((word) => word.text)).toEqual(['See ', 'a.example/,', ' or socks'])
  provider.stop()
})

test('finds the answer of a model that thinks aloud or uses a code block', async () => {
  const provider = await startTestProvider()
  const ai = createAi(provider.settings, () => true)?.(newId())
  const schema = z.object({ title: z.string(), lines: z.array(z.string()) })
  const answer = '{ "title": "None", "lines": ["Plums"] }'
  for (const written of [`<think>{ plums? }</think>${answer}`, `\`\`\`json\n${answer}\n\`\`\``]) {
    provider.answer = () => written
    const read = await ai?.answer({ ...QUESTION, schema }, NEVER)
    expect(read).toEqual({ title: '', lines: ['Plums'] })
  }
  provider.write = () => ['\n<th', 'ink>Plums?</thi', 'nk>Pl', 'ums <think>']
  expect((await Array.fromAsync(ai?.write(QUESTION, NEVER) ?? [])).join('')).toBe('Plums <think>')
  provider.stop()
})

test('refuses answers that can’t be used, and drops words without a time', async () => {
  const provider = await startTestProvider()
  const ai = createAi(provider.settings, () => true)?.(newId())
  const schema = z.object({ text: z.string() })
  for (const answer of [{ lines: [] }, { text: 'word '.repeat(20_000) }]) {
    provider.answer = () => answer
    await expect(ai?.answer({ ...QUESTION, schema }, NEVER)).rejects.toThrow(NoAnswerError)
  }
  provider.embed = () => [0, 0]
  const embed = createEmbeddings(provider.settings, () => true)?.embedFor(newId())
  await expect(embed?.(['sea'], NEVER)).rejects.toThrow('direction')
  // In JSON, NaN is null.
  const words = [{ word: 'Plums', start: Number.NaN, end: 1 }]
  provider.transcribe = () => ({ text: 'Plums', words })
  const transcriber = createTranscriber(provider.settings, () => true)?.(newId())
  expect(await transcriber?.(new Int16Array(10), NEVER)).toEqual({ text: 'Plums', words: [] })
  provider.stop()
})

function requestsToAllServices(
  settings: AiSettings,
  isAllowed: () => boolean,
): (() => Promise<unknown>)[] {
  const account = newId()
  const ai = createAi(settings, isAllowed)?.(account)
  const embed = createEmbeddings(settings, isAllowed)?.embedFor(account)
  const transcriber = createTranscriber(settings, isAllowed)?.(account)
  return [
    async () => ai?.answer({ ...QUESTION, timeoutMs: 60_000 }, NEVER),
    async () => ai?.write(QUESTION, NEVER).next(),
    async () => embed?.(['text'], NEVER),
    async () => transcriber?.(new Int16Array(10), NEVER),
  ]
}
