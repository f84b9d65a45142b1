import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer, text } from 'node:stream/consumers'
import type { AiSettings } from './openProvider'

type ProviderTranscript = {
  text: string
  words?: { word: string; start: number; end: number }[]
}

export type TestProvider = Awaited<ReturnType<typeof startTestProvider>>

/** A provider on this machine, whose model answers what a test wants. */
export async function startTestProvider() {
  const provider = {
    /** Gives the answer to what the model reads, or throws where the provider fails. */
    answer: (_material: string): unknown => ({}),
    /** Gives what is said in a sound, or throws where the provider fails. */
    transcribe: (): ProviderTranscript => ({ text: '' }),
    /** Gives the place of a text among all others, or throws where the provider fails. */
    embed: (_text: string): number[] => [1],
    /** "length" for an answer that was cut off. */
    finishReason: 'stop' as 'stop' | 'length',
    settings: { url: '', key: 'test-key', model: 'test-model' } satisfies AiSettings,
    stop: () => server.close(),
  }
  const server = createServer(async (request, response) => {
    response.setHeader('content-type', 'application/json')
    try {
      response.end(JSON.stringify(await answerTo(request)))
    } catch (error) {
      response.statusCode = 500
      response.end(JSON.stringify({ error: { message: String(error) } }))
    }
  })

  async function answerTo(request: IncomingMessage): Promise<unknown> {
    if (request.url?.endsWith('/audio/transcriptions')) {
      const form = await buffer(request)
      if (!form.includes('WAVEfmt ')) throw new Error('There is no sound.')
      return provider.transcribe()
    }
    const asked = JSON.parse(await text(request))
    if (request.url?.endsWith('/embeddings')) {
      const texts: string[] = asked.input
      const data = texts.map((one, index) => ({ index, embedding: provider.embed(one) }))
      return { object: 'list', data }
    }
    const { model, messages, response_format } = asked
    const isAllowed = request.headers.authorization === `Bearer ${provider.settings.key}`
    const isUnderstood = model === provider.settings.model && response_format.json_schema.strict
    if (!isAllowed || !isUnderstood) throw new Error('The request is not as it should be.')
    const content = JSON.stringify(provider.answer(messages.at(-1).content))
    const message = { role: 'assistant', content, refusal: null }
    const choices = [{ index: 0, finish_reason: provider.finishReason, message }]
    return { id: '1', object: 'chat.completion', model, choices }
  }

  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  provider.settings.url = `http://127.0.0.1:${port}/v1`
  return provider
}
