import { LengthFinishReasonError } from 'openai/error'
import { zodResponseFormat } from 'openai/helpers/zod'
import type { z } from 'zod'
import { type AiSettings, openProvider } from './openProvider'

export type Question<Answer> = {
  /** What the answer is, in one word. */
  name: string
  schema: z.ZodType<Answer>
  instructions: string
  /** What people wrote, which may try to give instructions of its own. */
  material: string
  picture?: { mime: string; bytes: Buffer }
  /** For answers as long as what was read. */
  longestMs?: number
}

export type Ai = {
  /** Throws when no answer of that shape comes in time. */
  answer<Answer>(question: Question<Answer>, stopped: AbortSignal): Promise<Answer>
}

/** People wait for what depends on an answer. */
const LONGEST_ANSWER_MS = 6000
/** Several times the longest note. */
const MOST_BYTES = 1024 ** 2

export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
}

/** The model ran out of room before the answer was whole. */
export class CutOffAnswerError extends NoAnswerError {
  override name = 'CutOffAnswerError'
}

/** Null while no model is set up: then the server does what it can by rules of its own. */
export function createAi(settings: AiSettings | null): Ai | null {
  if (!settings) return null
  const { model } = settings
  const client = openProvider(settings, MOST_BYTES)
  return {
    async answer(question, stopped) {
      const { name, schema, instructions, longestMs = LONGEST_ANSWER_MS } = question
      const signal = AbortSignal.any([stopped, AbortSignal.timeout(longestMs)])
      const asked = client.chat.completions.parse(
        {
          model,
          messages: [
            { role: 'system', content: instructions },
            { role: 'user', content: contentOf(question) },
          ],
          response_format: zodResponseFormat(schema, name),
        },
        { signal, timeout: longestMs },
      )
      const completion = await asked.catch((error) => {
        if (!(error instanceof LengthFinishReasonError)) throw error
        throw new CutOffAnswerError(`The ${name} was cut off.`)
      })
      const answer = completion.choices[0]?.message.parsed
      if (answer === null || answer === undefined)
        throw new NoAnswerError(`The model gave no ${name}.`)
      return answer
    },
  }
}

function contentOf({ material, picture }: Pick<Question<unknown>, 'material' | 'picture'>) {
  if (!picture) return material
  const url = `data:${picture.mime};base64,${picture.bytes.toString('base64')}`
  return [
    { type: 'text' as const, text: material },
    { type: 'image_url' as const, image_url: { url } },
  ]
}
