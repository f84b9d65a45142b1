const MAX_HEAD_BYTES = 4096

export function decodePage(bytes: Uint8Array, type: string): string {
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, MAX_HEAD_BYTES))
  // A page whose `head` can be read with one byte per letter isn't in UTF-16, even if it says so.
  const inHead = charsetIn(head)?.replace(/^utf-16.*/i, 'utf-8')
  const decoder = decoderFor(byteOrderMarkEncoding(bytes) ?? charsetIn(type) ?? inHead ?? '')
  if (decoder) return decoder.decode(bytes)
  const text = new TextDecoder().decode(bytes)
  return isReadable(text) ? text : new TextDecoder('windows-1252').decode(bytes)
}

/**
 * Whether a page that names no character set can be in UTF-8. Old pages in Western European languages would lose every
 * letter with an accent, but pages in UTF-8 at most a few letters that they have cut in half themselves.
 */
function isReadable(text: string): boolean {
  const lost = text.match(/\ufffd/g)?.length ?? 0
  return lost === 0 || lost < (text.match(/[\u0080-\ufffc]/g)?.length ?? 0)
}

function charsetIn(text: string): string | undefined {
  return /charset\s*=\s*["']?\s*([\w.:-]+)/i.exec(text)?.[1]
}

function byteOrderMarkEncoding([first, second, third]: Uint8Array): string | undefined {
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'utf-8'
  if (first === 0xff && second === 0xfe) return 'utf-16le'
  return first === 0xfe && second === 0xff ? 'utf-16be' : undefined
}

function decoderFor(charset: string): TextDecoder | null {
  try {
    return new TextDecoder(charset)
  } catch {
    // Some pages name character sets that don't exist.
    return null
  }
}
