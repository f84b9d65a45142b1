import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { buffer, text } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import type { AiSettings } from './openProvider'

type ProviderTranscript = {
  text: string
  words?: { word: string; start: number; end: number }[]
}

export type TestProvider = Awaited<ReturnType<typeof startTestProvider>>

/** A local AI provider. Tests replace functions like `answer`. If one throws, the request fails. */
export async function startTestProvider() {
  const provider = {
    /** Texts are sent as they are, everything else as JSON. */
    answer: (_material: string, _question: string): unknown => ({}),
    /** Returns the pieces of a streamed text. If it throws after the first piece, the text breaks off. */
    write: (_material: string): Iterable<string> | AsyncIterable<string> => [],
    transcribe: (): ProviderTranscript => ({ text: '' }),
    embed: (_text: string): number[] => [1],
    /** "length" and "content_filter" mean that the answer was cut off. */
    finishReason: 'stop' as 'stop' | 'length' | 'content_filter',
    settings: { url: '', key: 'test-key', model: 'test-model' } satisfies AiSettings,
    stop: () => server.close(),
  }
  const server = createServer(async (request, response) => {
    response.setHeader('content-type', 'application/json')
    if (request.headers.authorization !== `Bearer ${provider.settings.key}`) {
      response.statusCode = 401
      return response.end(JSON.stringify({ error: { message: 'Wrong key' } }))
    }
    try {
      const answer = await answerTo(request)
      if (answer instanceof Readable) await pipeline(answer, response)
      else response.end(JSON.stringify(answer))
    } catch (error) {
      // The client has disconnected, or the test wants the text to break off.
      if (response.headersSent) return response.destroy()
      response.statusCode = 500
      response.end(JSON.stringify({ error: { message: String(error) } }))
    }
  })

  async function answerTo(request: IncomingMessage): Promise<unknown> {
    if (request.url?.endsWith('/audio/transcriptions')) {
      const form = await buffer(request)
      if (!form.includes('WAVEfmt ')) throw new Error('The request contains no WAV file.')
      return provider.transcribe()
    }
    const body = JSON.parse(await text(request))
    if (request.url?.endsWith('/embeddings')) {
      const texts: string[] = body.input
      const data = texts.map((one, index) => ({ index, embedding: provider.embed(one) }))
      return { object: 'list', data }
    }
    const { model, messages, response_format, stream } = body
    const hasModel = model === provider.settings.model
    const hasFormat = stream || response_format.json_schema.strict
    if (!hasModel || !hasFormat)
      throw new Error('The request has the wrong model or answer format.')
    if (stream) return Readable.from(piecesOf(messages.at(-1).content))
    const question = response_format.json_schema.name
    const answer = await provider.answer(messages.at(-1).content, question)
    const content = typeof answer === 'string' ? answer : JSON.stringify(answer)
    const message = { role: 'assistant', content, refusal: null }
    const choices = [{ index: 0, finish_reason: provider.finishReason, message }]
    const usage = { prompt_tokens: 1000, completion_tokens: 100, total_tokens: 1100 }
    return { id: '1', object: 'chat.completion', model, choices, usage }
  }

  async function* piecesOf(material: string) {
    const event = (delta: object, finish_reason: string | null) => {
      // Add as much JSON as real providers do, because it counts towards the response size limit.
      const piece = { id: 'x'.repeat(200), object: 'chat.completion.chunk' }
      return `data: ${JSON.stringify({ ...piece, choices: [{ index: 0, delta, finish_reason }] })}\n\n`
    }
    for await (const content of provider.write(material)) yield event({ content }, null)
    yield event({}, provider.finishReason)
    yield 'data: [DONE]\n\n'
  }

  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  provider.settings.url = `http://127.0.0.1:${port}/v1`
  return provider
}
