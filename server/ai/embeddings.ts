import { type AiSettings, type ForPerson, type IsAllowed, openProvider } from './openProvider'

type Embed = (texts: string[], stopped: AbortSignal) => Promise<Float32Array[]>

export type Embeddings = { model: string; embedFor: ForPerson<Embed> }

const ANSWER_TIMEOUT_MS = 6000
/** A note has up to forty passages, and models on people's own machines are slow. */
const TIMEOUT_PER_TEXT_MS = 1000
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
      const timeout = ANSWER_TIMEOUT_MS + (texts.length - 1) * TIMEOUT_PER_TEXT_MS
      const signal = AbortSignal.any([stopped, AbortSignal.timeout(timeout)])
      const { data } = await clientFor(account).embeddings.create(
        { model, input: texts, encoding_format: 'float' },
        { signal, timeout },
      )
      if (data.length !== texts.length) throw new Error('The model left out some of the texts.')
      return data.toSorted((a, b) => a.index - b.index).map(({ embedding }) => unitOf(embedding))
    },
  }
}

/** Scales a vector to length 1, so that the dot product of two vectors measures their similarity. */
function unitOf(vector: number[]): Float32Array {
  const length = Math.hypot(...vector)
  // With such a vector, every note would be found.
  if (!(length > 0 && length < Number.POSITIVE_INFINITY))
    throw new Error('The model gave a vector without a direction.')
  return Float32Array.from(vector, (value) => value / length)
}
