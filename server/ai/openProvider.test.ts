import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { z } from 'zod'
import { createAi } from './ai'
import { createEmbeddings } from './embeddings'
import { createTranscriber } from './transcriber'

const NEVER = new AbortController().signal
const QUESTION = { name: 'answer', schema: z.object({}), instructions: '', material: '' }

test.each([
  ['an answer', 200],
  ['an error', 500],
])('%s without end is read only to a limit', async (_what, status) => {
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
  const asked = [
    () => createAi(settings)?.answer({ ...QUESTION, longestMs: 60_000 }, NEVER),
    () => createEmbeddings(settings)?.embed(['text'], NEVER),
    () => createTranscriber(settings)?.(new Int16Array(10), NEVER),
  ]
  for (const ask of asked) await expect(ask()).rejects.toThrow(/over \d+ bytes|500/)
  // With what lies in the buffers between the two.
  expect(sent).toBeLessThan(60 * 1024 ** 2)
  server.closeAllConnections()
  server.close()
})
