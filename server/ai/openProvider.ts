import type { AccountId } from '@fendles/core/ids/recordId'
import OpenAI from 'openai'

/** Where a model answers: any address that speaks the usual protocol, also on this machine. */
export type AiSettings = { url: string; key: string; model: string }

/** A service for what one person wrote or said: whoever asks it has to name the person. */
export type ForPerson<Service> = (account: AccountId) => Service

/** Whether a person allows AI at this moment. */
export type IsAllowed = (account: AccountId) => boolean

/** Whoever turned AI off meanwhile wants nothing more of it. */
export class AiTurnedOffError extends Error {
  override name = 'AiTurnedOffError'
}

class AnswerTooLongError extends Error {
  override name = 'AnswerTooLongError'
}

/**
 * The way out for all that models get. Ask for it right before each request: it is closed as soon as
 * the person says no, however long the work has been going on. Reads no answer beyond `maxBytes`: a
 * model can write without end.
 */
export function openProvider(
  { url, key }: AiSettings,
  { maxBytes, isAllowed }: { maxBytes: number; isAllowed: IsAllowed },
): ForPerson<OpenAI> {
  const client = new OpenAI({
    baseURL: url,
    apiKey: key,
    maxRetries: 0,
    fetch: async (address, options) => withEnd(await fetch(address, options), maxBytes),
    // Else taken from the environment, which may be meant for another program.
    organization: null,
    project: null,
  })
  return (account) => {
    if (!isAllowed(account)) throw new AiTurnedOffError('This person has turned AI off.')
    return client
  }
}

function withEnd(answer: Response, maxBytes: number): Response {
  let read = 0
  const end = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, rest) {
      read += bytes.length
      if (read > maxBytes) throw new AnswerTooLongError(`The answer has over ${maxBytes} bytes.`)
      rest.enqueue(bytes)
    },
  })
  return new Response(answer.body?.pipeThrough(end) ?? null, answer)
}
