import { readBeginning } from '@fendles/app/base/platform/files/fileBeginning'
import type { PickedSource } from '@fendles/app/base/platform/files/filePort'
import { fileThumbnail } from '@fendles/app/base/platform/files/fileThumbnail'
import { showablePicture } from '@fendles/app/base/platform/files/showablePicture'
import { attachmentMime } from '@fendles/core/files/filePaths'
import { textReader } from '@fendles/core/files/textReader'
import { CHAT_FILE_MAX_BYTES } from '@fendles/core/limits/limits'
import { base64OfBytes } from '@fendles/core/values/base64'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import { failure } from '@fendles/core/wording/failure'

/** The longest side of a picture in pixels: enough to read a printed page, but far smaller than a photo. */
const MAX_IMAGE_SIDE = 1568

const refusal = (reason: string) => failure({ verb: 'attach', object: 'that file', detail: reason })

const TOO_LARGE = refusal('it is larger than 5 MB')
const NOT_READABLE = refusal('it couldn’t be read')
const WRONG_KIND = refusal('only pictures, PDFs and text files can be read here')

type Converted = { attachment: ChatAttachment } | { problem: string }

export async function chatAttachment(source: PickedSource): Promise<Converted> {
  const mime = attachmentMime(source.mime, source.name)
  try {
    if (mime.startsWith('image/')) return { attachment: await picture(source) }
    const reader = textReader(mime)
    if (reader === null) return { problem: WRONG_KIND }
    const bytes = await readBeginning(source.address, CHAT_FILE_MAX_BYTES + 1)
    if (bytes.length > CHAT_FILE_MAX_BYTES) return { problem: TOO_LARGE }
    return { attachment: document(reader, { name: source.name, mime, bytes }) }
  } catch {
    return { problem: NOT_READABLE }
  }
}

async function picture({ address, name, width, height }: PickedSource): Promise<ChatAttachment> {
  const scale = Math.min(
    1,
    MAX_IMAGE_SIDE / Math.max(width ?? MAX_IMAGE_SIDE, height ?? MAX_IMAGE_SIDE),
  )
  const drawn = await fileThumbnail(await showablePicture(address), {
    kind: 'image',
    width: Math.round((width ?? MAX_IMAGE_SIDE) * scale),
  })
  const data = drawn.slice(drawn.indexOf(',') + 1)
  return { kind: 'image', mediaType: 'image/jpeg', data, name: name ?? 'Photo' }
}

type Document = { name: string | null; mime: string; bytes: Uint8Array }

function document(reader: 'text' | 'pdf' | 'picture', file: Document): ChatAttachment {
  const { mime, bytes } = file
  const name = file.name ?? 'Document'
  // Always a PDF here, because `chatAttachment` has already handled pictures.
  if (reader !== 'text') return { kind: 'pdf', mediaType: mime, data: base64OfBytes(bytes), name }
  return { kind: 'text', name, text: textOf(bytes) }
}

function textOf(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch (error) {
    if (bytes.includes(0)) throw error
    // Older programs use this encoding. If the device doesn't support it, `TextDecoder` throws, and
    // `chatAttachment` reports that the file couldn't be read.
    return new TextDecoder('windows-1252').decode(bytes)
  }
}
