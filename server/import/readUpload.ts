import { HTTPException } from 'hono/http-exception'

/**
 * How many JSON values a note may contain, because many small values take longest to parse. Not
 * checked for a note that arrives in one chunk.
 */
const MAX_VALUES = 1000
/** Enough for the key "notes" with spaces around it. */
const MAX_KEY_LENGTH = 100

type UploadPart = { code: unknown } | { note: unknown }

type Limits = { bytes: number; noteBytes: number }

const [QUOTE, ESCAPE, COMMA] = Buffer.from('"\\,')
const OPENING = new Set<number | undefined>(Buffer.from('{['))
const CLOSING = new Set<number | undefined>(Buffer.from('}]'))

/** The message tells the sender what is too large. */
export class UploadTooLargeError extends Error {
  override name = 'UploadTooLargeError'
}

/**
 * Parses {"code": …, "notes": […]} note by note while it arrives. This avoids blocking the server with megabytes of
 * JSON, and keeps only one note in memory.
 */
export async function* readUpload(
  body: ReadableStream<Uint8Array> | null,
  { bytes, noteBytes }: Limits,
): AsyncGenerator<UploadPart> {
  let size = 0
  let depth = 0
  let isInText = false
  let isEscaped = false
  let isInNotes = false
  let isComplete = false
  /** Earlier chunks of the value that is being read. */
  let chunks: Uint8Array[] = []
  let pendingBytes = 0
  let values = 0

  const take = (rest: Uint8Array): string => {
    const text = Buffer.concat([...chunks, rest])
      .toString()
      .trim()
    chunks = []
    pendingBytes = 0
    values = 0
    return text
  }

  for await (const piece of body?.values({ preventCancel: true }) ?? []) {
    size += piece.length
    if (size > bytes) throw new UploadTooLargeError('That is too much at once.')
    let from = 0
    // Kept as simple as possible, because this loop runs for every byte.
    for (let index = 0; index < piece.length; index++) {
      const byte = piece[index]
      if (isEscaped) isEscaped = false
      else if (isInText) {
        if (byte === ESCAPE) isEscaped = true
        else if (byte === QUOTE) isInText = false
      } else if (byte === QUOTE) isInText = true
      else if (OPENING.has(byte)) {
        depth++
        const isStart = depth === 1
        const isNotes: boolean =
          depth === 2 &&
          !isInNotes &&
          pendingBytes + index - from < MAX_KEY_LENGTH &&
          isNotesKey([...chunks, piece.subarray(from, index)])
        if (!isStart && !isNotes) {
          values++
          continue
        }
        isInNotes = isNotes
        take(piece.subarray(from, index))
        from = index + 1
      } else if (byte === COMMA || CLOSING.has(byte)) {
        if (depth === (isInNotes ? 2 : 1)) {
          const text = take(piece.subarray(from, index))
          from = index + 1
          if (text !== '') yield* isInNotes ? [{ note: parsed(text) }] : codeIn(text)
        }
        if (byte === COMMA) {
          values++
          continue
        }
        depth--
        if (depth === 1) isInNotes = false
        if (depth === 0) isComplete = true
      }
    }
    if (values > MAX_VALUES) throw notUnderstood()
    const rest = piece.subarray(from)
    chunks.push(rest)
    pendingBytes += rest.length
    if (pendingBytes > noteBytes) throw new UploadTooLargeError('One of the notes is too long.')
  }
  if (!isComplete || depth !== 0) throw notUnderstood()
}

function isNotesKey(pieces: Uint8Array[]): boolean {
  return /^\s*"notes"\s*:\s*$/.test(Buffer.concat(pieces).toString())
}

function codeIn(member: string): UploadPart[] {
  const { code } = parsed(`{${member}}`) as { code?: unknown }
  return code === undefined ? [] : [{ code }]
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    throw notUnderstood()
  }
}

function notUnderstood(): HTTPException {
  return new HTTPException(400, { message: 'This upload of notes is incomplete.' })
}
