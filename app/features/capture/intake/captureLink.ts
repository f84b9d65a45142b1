import type { IncomingShare } from '@fendles/app/base/platform/share-sheet/incomingSharePort'
import type { FileSource } from '@fendles/app/parts/files/askForFiles'
import {
  type FendleId,
  fendleIdSchema,
  type ThingId,
  thingIdSchema,
} from '@fendles/core/ids/recordId'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { z } from 'zod'

/** What to open for a new note in place of the keyboard. */
export type CaptureTool = 'voice' | FileSource

export type CaptureLink = {
  /** Null if the link contains no text. */
  share: IncomingShare | null
  problem: string | null
  tool: CaptureTool | null
  fendleId: FendleId | null
  thingId: ThingId | null
  /** Secrets that prove that the app or its widget made the link. They aren't checked here. */
  proof: { app: string | null; widget: string | null }
}

type Parameters = Readonly<Record<string, string | string[] | undefined>>

/**
 * Reads a link that opens a new note. Any program or web page can create such a link, so it may contain text but no
 * files: a path could point into the library itself.
 */
export function readCaptureLink(parameters: Parameters): CaptureLink {
  const partOf = (name: string) => [parameters[name]].flat()[0]
  const packed = partOf('sharedPayload')
  const decoded = packed ? decodeSharePayload(packed) : null
  const payload = decoded?.status === 'ok' ? decoded.payload : null
  const text = payload?.text ?? partOf('sharedText')
  const texts = [partOf('sharedTitle'), text, partOf('sharedUrl')]
  const isShare = decoded !== null || texts.some((part) => part !== undefined)
  const [title = '', body = '', url = ''] = texts
  const hasText = [title, body, url].some((part) => part.trim() !== '')

  function problemOf(): string | null {
    if (payload && payload.files.length > 0) {
      return failure({ verb: 'read', object: count(payload.files.length, 'shared file') })
    }
    if (hasText || !isShare) return null
    return PROBLEMS[decoded?.status ?? 'ok']
  }
  return {
    share: hasText ? { title, text: body, url, files: [] } : null,
    problem: problemOf(),
    tool: toolOf(partOf),
    fendleId: fendleIdSchema.safeParse(partOf('fendleId')).data ?? null,
    thingId: thingIdSchema.safeParse(partOf('thingId')).data ?? null,
    proof: { app: partOf('app') ?? null, widget: partOf('widget') ?? null },
  }
}

function toolOf(partOf: (name: string) => string | undefined): CaptureTool | null {
  if (partOf('voice')) return 'voice'
  return PICKERS.find(([name]) => partOf(name) === '1')?.[1] ?? null
}

/** Older links say "image". */
const PICKERS: [string, FileSource][] = [
  ['camera', 'camera'],
  ['photos', 'photos'],
  ['image', 'photos'],
  ['attach', 'attach'],
]

const PROBLEMS = {
  ok: 'Nothing came through from that share',
  truncated: 'That share was too big to arrive in one piece',
  unreadable: 'Couldn’t read what was shared',
}

const payloadSchema = z.object({
  v: z.literal(1),
  text: z.string().catch(''),
  files: z.array(z.unknown()).catch([]),
})

type SharePayload = z.infer<typeof payloadSchema>

type Decoded =
  { status: 'ok'; payload: SharePayload } | { status: 'truncated' } | { status: 'unreadable' }

/**
 * Decodes the content that another program has put into a capture link: the body's length in base 36, a dot, and the
 * body as JSON in base64url. The length is optional. It shows whether the link was cut off.
 */
function decodeSharePayload(frame: string): Decoded {
  const [, digits, rest = ''] = /^([1-9a-z][0-9a-z]*)\.(.*)$/is.exec(frame) ?? []
  const length = digits === undefined ? frame.length : Number.parseInt(digits, 36)
  const body = digits === undefined ? frame : rest
  if (body.length < length) return { status: 'truncated' }
  if (body.length > length || !/^[\w-]+$/.test(body)) return { status: 'unreadable' }
  try {
    const json = new TextDecoder().decode(bytesOfBase64(body))
    return { status: 'ok', payload: payloadSchema.parse(JSON.parse(json)) }
  } catch {
    return { status: 'unreadable' }
  }
}
