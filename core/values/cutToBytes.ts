import { cutText } from './cutText'

/** At most so many bytes, of which a letter of Chinese has three, and never half a character. */
export function cutToBytes(text: string, maxBytes: number): string {
  const bytes = new TextEncoder().encode(text)
  if (bytes.length <= maxBytes) return text
  // As a stream: the end may lie within a letter.
  const beginning = new TextDecoder().decode(bytes.subarray(0, maxBytes), { stream: true })
  return cutText(text, beginning.length)
}
