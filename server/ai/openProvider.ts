import type { AccountId } from '@fendles/core/ids/recordId'
import OpenAI from 'openai'

/** An OpenAI-compatible API, which may run on this machine, and the model to use. */
export type AiSettings = { url: string; key: string; model: string }

/** A service that handles one person's data. The caller must name the person. */
export type ForPerson<Service> = (account: AccountId) => Service

export type IsAllowed = (account: AccountId) => boolean

/** Thrown unless the person allows AI. */
export class AiNotAllowedError extends Error {
  override name = 'AiNotAllowedError'
}

class AnswerTooLongError extends Error {
  override name = 'AnswerTooLongError'
}

/**
 * Call the returned function before every request, because it checks that the person still allows AI. Responses longer
 * than `maxBytes` are cut off with an error, because a model may never stop writing.
 */
export function openProvider(
  { url, key }: AiSettings,
  { maxBytes, isAllowed }: { maxBytes: number; isAllowed: IsAllowed },
): ForPerson<OpenAI> {
  const client = new OpenAI({
    baseURL: url,
    apiKey: key,
    maxRetries: 0,
    fetch: async (address, options) => limitLength(await fetch(address, options), maxBytes),
    // If these are undefined, they are read from environment variables, which may be meant for another program.
    organization: null,
    project: null,
  })
  return (account) => {
    if (!isAllowed(account)) throw new AiNotAllowedError('This person has turned AI off.')
    return client
  }
}

function limitLength(answer: Response, maxBytes: number): Response {
  let read = 0
  const limiter = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, controller) {
      read += bytes.length
      if (read > maxBytes) throw new AnswerTooLongError(`The answer has over ${maxBytes} bytes.`)
      controller.enqueue(bytes)
    },
  })
  return new Response(answer.body?.pipeThrough(limiter) ?? null, answer)
}
