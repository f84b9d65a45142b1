import OpenAI from 'openai'

/** Where a model answers: any address that speaks the usual protocol, also on this machine. */
export type AiSettings = { url: string; key: string; model: string }

class AnswerTooLongError extends Error {
  override name = 'AnswerTooLongError'
}

/** Reads no answer beyond `mostBytes`: a model can write without end. */
export function openProvider({ url, key }: AiSettings, mostBytes: number): OpenAI {
  return new OpenAI({
    baseURL: url,
    apiKey: key,
    maxRetries: 0,
    fetch: async (address, options) => withEnd(await fetch(address, options), mostBytes),
    // Else taken from the environment, which may be meant for another program.
    organization: null,
    project: null,
  })
}

function withEnd(answer: Response, mostBytes: number): Response {
  let read = 0
  const end = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, rest) {
      read += bytes.length
      if (read > mostBytes) throw new AnswerTooLongError(`The answer has over ${mostBytes} bytes.`)
      rest.enqueue(bytes)
    },
  })
  return new Response(answer.body?.pipeThrough(end) ?? null, answer)
}
