import { HTTPException } from 'hono/http-exception'

/** Notes have five, perhaps with some of the sender's own. Many small values take longest to read. */
const MAX_VALUES = 1000
/** "notes", with all the space that somebody may leave around it. */
const MAX_KEY_LENGTH = 100

/** What an upload says, in its own order. */
type UploadPart = { code: unknown } | { note: unknown }

type Limits = { bytes: number; noteBytes: number }

const [QUOTE, ESCAPE, COMMA] = Buffer.from('"\\,')
const OPENING = new Set<number | undefined>(Buffer.from('{['))
const CLOSING = new Set<number | undefined>(Buffer.from('}]'))

/** Its message tells whoever sends what is too much. */
export class UploadTooLargeError extends Error {
  override name = 'UploadTooLargeError'
}

/**
 * Reads {"code": …, "notes": […]} while it arrives, one note after the other: nobody waits until
 * megabytes are read at once, and no more than a note of it is held here.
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
  let isWhole = false
  /** What came in earlier pieces of the value that is being read. */
  let held: Uint8Array[] = []
  let heldBytes = 0
  let values = 0

  const take = (rest: Uint8Array): string => {
    const text = Buffer.concat([...held, rest])
      .toString()
      .trim()
    held = []
    heldBytes = 0
    values = 0
    return text
  }

  for await (const piece of body?.values({ preventCancel: true }) ?? []) {
    size += piece.length
    if (size > bytes) throw new UploadTooLargeError('That is too much at once.')
    let from = 0
    // As plain as can be, because it sees every byte.
    for (let at = 0; at < piece.length; at++) {
      const byte = piece[at]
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
          heldBytes + at - from < MAX_KEY_LENGTH &&
          isNotesKey([...held, piece.subarray(from, at)])
        if (!isStart && !isNotes) {
          values++
          continue
        }
        isInNotes = isNotes
        take(piece.subarray(from, at))
        from = at + 1
      } else if (byte === COMMA || CLOSING.has(byte)) {
        if (depth === (isInNotes ? 2 : 1)) {
          const text = take(piece.subarray(from, at))
          from = at + 1
          if (text !== '') yield* isInNotes ? [{ note: parsed(text) }] : codeIn(text)
        }
        if (byte === COMMA) {
          values++
          continue
        }
        depth--
        if (depth === 1) isInNotes = false
        if (depth === 0) isWhole = true
      }
    }
    if (values > MAX_VALUES) throw notUnderstood()
    const rest = piece.subarray(from)
    held.push(rest)
    heldBytes += rest.length
    if (heldBytes > noteBytes) throw new UploadTooLargeError('One of the notes is too long.')
  }
  if (!isWhole || depth !== 0) throw notUnderstood()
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
  return new HTTPException(400, { message: 'This is no whole upload of notes.' })
}
