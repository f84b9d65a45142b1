import { bytesOfBase64 } from '@fendles/core/values/base64'
import { z } from 'zod'

const payloadSchema = z.object({
  v: z.literal(1),
  text: z.string().catch(''),
  files: z.array(z.unknown()).catch([]),
})

type SharePayload = z.infer<typeof payloadSchema>

type Decoded =
  | { status: 'ok'; payload: SharePayload }
  /** The link lost its end on the way. */
  | { status: 'truncated' }
  | { status: 'unreadable' }

/**
 * Reads what another program packed into a capture link: the length of the body in base 36, a dot,
 * and the body, which is JSON in base64url. Without a length nobody would notice a link that was cut.
 */
export function decodeSharePayload(frame: string): Decoded {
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
