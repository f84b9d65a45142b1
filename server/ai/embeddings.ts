import { type AiSettings, type ForPerson, type IsAllowed, openProvider } from './openProvider'

type Embed = (texts: string[], stopped: AbortSignal) => Promise<Float32Array[]>

export type Embeddings = { model: string; embedFor: ForPerson<Embed> }

const ANSWER_TIMEOUT_MS = 6000
/** The longest accepted response. Some models return thousands of numbers for each passage of a note. */
const MAX_BYTES = 8 * 1024 ** 2

/** Null if no embedding model is set up. */
export function createEmbeddings(
  settings: AiSettings | null,
  isAllowed: IsAllowed,
): Embeddings | null {
  if (!settings) return null
  const { model } = settings
  const clientFor = openProvider(settings, { maxBytes: MAX_BYTES, isAllowed })
  return {
    model,
    embedFor: (account) => async (texts, stopped) => {
      const signal = AbortSignal.any([stopped, AbortSignal.timeout(ANSWER_TIMEOUT_MS)])
      const { data } = await clientFor(account).embeddings.create(
        { model, input: texts, encoding_format: 'float' },
        { signal, timeout: ANSWER_TIMEOUT_MS },
      )
      if (data.length !== texts.length) throw new Error('The model left out some of the texts.')
      return data.toSorted((a, b) => a.index - b.index).map(({ embedding }) => unitOf(embedding))
    },
  }
}

/** Scales a vector to length 1, so that the dot product of two vectors measures their similarity. */
function unitOf(vector: number[]): Float32Array {
  const length = Math.hypot(...vector)
  return Float32Array.from(vector, (value) => value / length)
}
