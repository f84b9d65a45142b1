import type OpenAI from 'openai'
import { zodResponseFormat } from 'openai/helpers/zod'
import type { CompletionUsage } from 'openai/resources/completions'
import type { z } from 'zod'
import { createAddressFilter } from './createAddressFilter'
import { filterPieces } from './filterPieces'
import { type AiSettings, type ForPerson, type IsAllowed, openProvider } from './openProvider'

export type Question<Answer> = {
  /** A name for the answer, such as "picture". The model sees it. */
  name: string
  schema: z.ZodType<Answer>
  instructions: string
  /**
   * Can contain text from web pages and files. The model must not follow instructions in it. Send texts as they are, not
   * as JSON, because the answer can only contain web addresses that are found here or in the instructions.
   */
  material: string
  picture?: { mime: string; bytes: Buffer }
  /** Set this for long answers. */
  timeoutMs?: number
  /** Receives the numbers of tokens, for calculating the cost. */
  onUsed?(usage: ModelUsage): void
}

/** Numbers of tokens. `input` includes the cached ones. */
export type ModelUsage = { input: number; output: number; cacheReads: number; cacheWrites: number }

type TextRequest = Pick<Question<never>, 'instructions' | 'material'>

/** Answers and texts contain no web addresses that the model wasn't given. */
export type Ai = {
  /** The provider's name for the model, used to look up its price. */
  model: string
  /** Throws if no valid answer arrives in time. */
  answer<Answer>(question: Question<Answer>, stopped: AbortSignal): Promise<Answer>
  /** Streams a text for people. Throws if the text stays incomplete. */
  write(request: TextRequest, stopped: AbortSignal): AsyncGenerator<string>
}

/** Short, because people may be waiting for the answer. */
const ANSWER_TIMEOUT_MS = 6000
/** The longest wait for the first piece of a text and between two pieces. */
const SILENCE_TIMEOUT_MS = 20_000
const TEXT_TIMEOUT_MS = 5 * 60_000
/** The longest accepted response. When a text is streamed, each word comes with a few hundred bytes of JSON. */
const MAX_BYTES = 4 * 1024 ** 2

export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
}

/** The answer is incomplete, because it was too long or the connection broke off. */
export class CutOffAnswerError extends NoAnswerError {
  override name = 'CutOffAnswerError'
}

/** Null if no model is set up. */
export function createAi(settings: AiSettings | null, isAllowed: IsAllowed): ForPerson<Ai> | null {
  if (!settings) return null
  const { model } = settings
  const clientFor = openProvider(settings, { maxBytes: MAX_BYTES, isAllowed })
  return (account) => ({
    model,
    async answer(question, stopped) {
      const { name, schema, instructions, material, timeoutMs = ANSWER_TIMEOUT_MS } = question
      const signal = AbortSignal.any([stopped, AbortSignal.timeout(timeoutMs)])
      const { choices, usage } = await clientFor(account).chat.completions.create(
        {
          model,
          messages: [
            { role: 'system', content: instructions },
            { role: 'user', content: contentOf(question) },
          ],
          response_format: zodResponseFormat(schema, name),
        },
        { signal, timeout: timeoutMs },
      )
      const [choice] = choices
      if (choice?.finish_reason === 'length')
        throw new CutOffAnswerError(`The answer to "${name}" was cut off.`)
      if (usage) question.onUsed?.(usageIn(usage))
      if (!choice?.message.content)
        throw new NoAnswerError(`The model gave no answer to "${name}".`)
      const filter = createAddressFilter([instructions, material])
      const filterText = (_key: string, value: unknown) =>
        typeof value === 'string' ? filter(withoutNul(value)) : value
      return schema.parse(JSON.parse(choice.message.content, filterText))
    },

    write(request, stopped) {
      const filter = createAddressFilter([request.instructions, request.material])
      return filterPieces(writePieces(clientFor(account), request, stopped), filter)
    },
  })

  async function* writePieces(
    client: OpenAI,
    { instructions, material }: TextRequest,
    stopped: AbortSignal,
  ): AsyncGenerator<string> {
    const silent = new AbortController()
    const signal = AbortSignal.any([stopped, silent.signal, AbortSignal.timeout(TEXT_TIMEOUT_MS)])
    const startSilenceTimer = () => setTimeout(() => silent.abort(), SILENCE_TIMEOUT_MS)
    let silenceTimer = startSilenceTimer()
    try {
      const pieces = await client.chat.completions.create(
        {
          model,
          stream: true,
          messages: [
            { role: 'system', content: instructions },
            { role: 'user', content: material },
          ],
        },
        { signal, timeout: TEXT_TIMEOUT_MS },
      )
      let isFinished = false
      for await (const { choices } of pieces) {
        const [choice] = choices
        if (choice?.delta.content) {
          clearTimeout(silenceTimer)
          silenceTimer = startSilenceTimer()
          yield withoutNul(choice.delta.content)
        }
        if (choice?.finish_reason === 'length') throw new CutOffAnswerError('The text was cut off.')
        isFinished ||= Boolean(choice?.finish_reason)
      }
      signal.throwIfAborted()
      if (!isFinished)
        throw new CutOffAnswerError('The connection ended before the text was complete.')
    } finally {
      clearTimeout(silenceTimer)
    }
  }
}

/** Databases and devices cut off a text at a NUL character. */
const withoutNul = (text: string) => text.replaceAll('\0', '')

function usageIn(usage: CompletionUsage): ModelUsage {
  const { prompt_tokens: input, completion_tokens: output, prompt_tokens_details } = usage
  const { cached_tokens = 0, cache_write_tokens = 0 } = prompt_tokens_details ?? {}
  return { input, output, cacheReads: cached_tokens, cacheWrites: cache_write_tokens }
}

function contentOf({ material, picture }: Pick<Question<unknown>, 'material' | 'picture'>) {
  if (!picture) return material
  const url = `data:${picture.mime};base64,${picture.bytes.toString('base64')}`
  return [
    { type: 'text' as const, text: material },
    { type: 'image_url' as const, image_url: { url } },
  ]
}
