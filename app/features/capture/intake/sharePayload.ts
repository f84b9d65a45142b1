import { bytesOfBase64 } from '@fendles/core/values/base64'
import { z } from 'zod'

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
