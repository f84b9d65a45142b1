import { cutText } from './cutText'

/** Cuts a text to at most `maxBytes` bytes in UTF-8 (a Chinese character has three), never within a character. */
export function cutToBytes(text: string, maxBytes: number): string {
  const bytes = new TextEncoder().encode(text)
  if (bytes.length <= maxBytes) return text
  // `stream` drops an incomplete character at the end.
  const beginning = new TextDecoder().decode(bytes.subarray(0, maxBytes), { stream: true })
  return cutText(text, beginning.length)
}
