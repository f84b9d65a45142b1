import OpenAI from 'openai'
import { zodResponseFormat } from 'openai/helpers/zod'
import type { z } from 'zod'

/** Where a model answers: any address that speaks the usual protocol, also on this machine. */
export type AiSettings = { url: string; key: string; model: string }

export type Question<Answer> = {
  /** What the answer is, in one word. */
  name: string
  schema: z.ZodType<Answer>
  instructions: string
  /** What people wrote, which may try to give instructions of its own. */
  material: string
}

export type Ai = {
  /** Throws when no answer of that shape comes in time. */
  answer<Answer>(question: Question<Answer>, stopped: AbortSignal): Promise<Answer>
}

/** People wait for what depends on an answer. */
const LONGEST_ANSWER_MS = 6000

export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
}

/** Null while no model is set up: then the server does what it can by rules of its own. */
export function createAi(settings: AiSettings | null): Ai | null {
  if (!settings) return null
  const { url, key, model } = settings
  const client = new OpenAI({
    baseURL: url,
    apiKey: key,
    timeout: LONGEST_ANSWER_MS,
    maxRetries: 0,
    // Else taken from the environment, which may be meant for another program.
    organization: null,
    project: null,
  })
  return {
    async answer({ name, schema, instructions, material }, stopped) {
      const signal = AbortSignal.any([stopped, AbortSignal.timeout(LONGEST_ANSWER_MS)])
      const completion = await client.chat.completions.parse(
        {
          model,
          messages: [
            { role: 'system', content: instructions },
            { role: 'user', content: material },
          ],
          response_format: zodResponseFormat(schema, name),
        },
        { signal },
      )
      const answer = completion.choices[0]?.message.parsed
      if (answer === null || answer === undefined)
        throw new NoAnswerError(`The model gave no ${name}.`)
      return answer
    },
  }
}
