import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { z } from 'zod'
import { nextTurn } from './jobs/nextTurn'

const KIB = 1024
const MIB = 1024 * KIB

/**
 * Limits the size of request bodies and the number of JSON values in them. Many small values block the server for much
 * longer than one long text.
 */
export const BODY_LIMITS = {
  /** A few ids and lines of text. */
  small: { bytes: 64 * KIB, values: 5_000 },
  /** The ids of suggestions that the person has chosen. */
  choices: { bytes: 512 * KIB, values: 10_000 },
  /** A long text, in any script. */
  text: { bytes: MIB, values: 10_000 },
  /** A picture or document as base64, which is a third longer. */
  file: { bytes: 8 * MIB, values: 1_000 },
  /** An entry for each of ten thousand notes. */
  rows: { bytes: 4 * MIB, values: 80_000 },
  /** The text of one of the longest notes before and after a change, in any script. */
  note: { bytes: 32 * MIB, values: 20_000 },
  /** The largest Yjs document of a note, including its edit history, as base64. */
  document: { bytes: 10 * MIB, values: 20_000 },
}

/** While a body longer than this is read, other requests get a turn between its pieces. */
const MAX_BYTES_AT_ONCE = 64 * KIB

type BodyLimit = (typeof BODY_LIMITS)[keyof typeof BODY_LIMITS]

export async function readBody<Schema extends z.ZodType>(
  c: Context,
  schema: Schema,
  limit: BodyLimit = BODY_LIMITS.small,
): Promise<z.infer<Schema>> {
  return parseOrRefuse(schema, await readJson(c, limit))
}

export function parseOrRefuse<Schema extends z.ZodType>(
  schema: Schema,
  json: unknown,
): z.infer<Schema> {
  const body = schema.safeParse(json)
  if (body.success) return body.data
  const [issue] = body.error.issues
  const path = issue?.path.join('.') || 'body'
  throw new HTTPException(400, { message: `${path}: ${issue?.message}` })
}

/** Null if the body isn't JSON. */
export async function readJson(c: Context, { bytes, values }: BodyLimit): Promise<unknown> {
  const decoder = new TextDecoder()
  const countValues = createValueCount()
  let size = 0
  let text = ''
  for await (const piece of c.req.raw.body ?? []) {
    size += piece.length
    if (size > bytes || countValues(piece) > values) throw tooLarge(c)
    text += decoder.decode(piece, { stream: true })
    if (size > MAX_BYTES_AT_ONCE) await nextTurn()
  }
  // Joins the pieces now. Otherwise `JSON.parse` would join them, and block the server for twice as long.
  text.charCodeAt(0)
  if (size > MAX_BYTES_AT_ONCE) await nextTurn()
  // The account may have been deleted while a slow body was arriving.
  c.get('checkSession')?.()
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

const [QUOTE, ESCAPE, COMMA, LIST, RECORD] = Buffer.from('"\\,[{')

/** Counts the values in JSON while it arrives, so that a body with too many is refused early. */
function createValueCount() {
  let count = 0
  let isInText = false
  let isEscaped = false
  return (piece: Uint8Array): number => {
    // Three times as fast as `for … of`, which matters because this checks every byte.
    for (let index = 0; index < piece.length; index++) {
      const byte = piece[index]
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
