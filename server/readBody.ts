import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { z } from 'zod'

const KIB = 1024
const MIB = 1024 * KIB

/**
 * What the body of a request may hold. One thread answers everybody, and many small values hold it
 * up for much longer than one long text does.
 */
export const BODY_LIMITS = {
  /** Some ids and a few lines of text. */
  small: { bytes: 64 * KIB, values: 5_000 },
  /** Some of what the Librarian proposes at once, by their ids. */
  choices: { bytes: 512 * KIB, values: 10_000 },
  /** A text such as AI may read, in any script. */
  text: { bytes: MIB, values: 10_000 },
  /** A picture or document as base64, which is a third longer. */
  file: { bytes: 8 * MIB, values: 1_000 },
  /** What was done with each of ten thousand notes. */
  rows: { bytes: 4 * MIB, values: 80_000 },
  /** The words of one of the longest notes as they were and as they are, in any script. */
  note: { bytes: 32 * MIB, values: 20_000 },
  /** All that a document can remember of one note, as base64. */
  document: { bytes: 10 * MIB, values: 20_000 },
}

type BodyLimit = (typeof BODY_LIMITS)[keyof typeof BODY_LIMITS]

/** The request's JSON in the shape asked for; any other body ends the request with a plain 400. */
export async function readBody<Schema extends z.ZodType>(
  c: Context,
  schema: Schema,
  limit: BodyLimit = BODY_LIMITS.small,
): Promise<z.infer<Schema>> {
  return inShape(schema, await readJson(c, limit))
}

export function inShape<Schema extends z.ZodType>(schema: Schema, json: unknown): z.infer<Schema> {
  const body = schema.safeParse(json)
  if (body.success) return body.data
  const [issue] = body.error.issues
  const path = issue?.path.join('.') || 'body'
  throw new HTTPException(400, { message: `${path}: ${issue?.message}` })
}

/** Null for what is no JSON. */
export async function readJson(c: Context, { bytes, values }: BodyLimit): Promise<unknown> {
  const decoder = new TextDecoder()
  const countValues = createValueCount()
  let size = 0
  let text = ''
  for await (const piece of c.req.raw.body ?? []) {
    size += piece.length
    if (size > bytes || countValues(piece) > values) throw tooLarge(c)
    text += decoder.decode(piece, { stream: true })
  }
  // While a slow body arrives, the account that it is for may be deleted.
  c.get('checkSession')?.()
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

const [QUOTE, ESCAPE, COMMA, LIST, RECORD] = Buffer.from('"\\,[{')

/** Counts the values in JSON that comes piece by piece, so that nobody has to read too many. */
function createValueCount() {
  let count = 0
  let isInText = false
  let isEscaped = false
  return (piece: Uint8Array): number => {
    // Three times as fast as `for … of`, and this sees every byte that anybody sends.
    for (let at = 0; at < piece.length; at++) {
      const byte = piece[at]
      if (isEscaped) isEscaped = false
      else if (byte === QUOTE) isInText = !isInText
      else if (isInText) isEscaped = byte === ESCAPE
      else if (byte === COMMA || byte === LIST || byte === RECORD) count++
    }
    return count
  }
}

function tooLarge(c: Context): HTTPException {
  const refusal = { error: 'too_large', message: 'This is too large to send.' }
  return new HTTPException(413, { res: c.json(refusal, 413) })
}
