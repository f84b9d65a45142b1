import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import type { AiSettings } from './ai'

export type TestProvider = Awaited<ReturnType<typeof startTestProvider>>

/** A provider on this machine, whose model answers what a test wants. */
export async function startTestProvider() {
  const provider = {
    /** Gives the answer to what the model reads, or throws where the provider fails. */
    answer: (_material: string): unknown => ({}),
    settings: { url: '', key: 'test-key', model: 'test-model' } satisfies AiSettings,
    stop: () => server.close(),
  }
  const server = createServer(async (request, response) => {
    const { model, messages, response_format } = JSON.parse(await text(request))
    const isAllowed = request.headers.authorization === `Bearer ${provider.settings.key}`
    const isUnderstood = model === provider.settings.model && response_format.json_schema.strict
    response.setHeader('content-type', 'application/json')
    try {
      if (!isAllowed || !isUnderstood) throw new Error('The request is not as it should be.')
      const content = JSON.stringify(provider.answer(messages.at(-1).content))
      const message = { role: 'assistant', content, refusal: null }
      const choices = [{ index: 0, finish_reason: 'stop', message }]
      response.end(JSON.stringify({ id: '1', object: 'chat.completion', model, choices }))
    } catch (error) {
      response.statusCode = 500
      response.end(JSON.stringify({ error: { message: String(error) } }))
    }
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  provider.settings.url = `http://127.0.0.1:${port}/v1`
  return provider
}
