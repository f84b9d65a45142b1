import { cutText } from './cutText'

/** At most so many bytes, of which a letter of Chinese has three, and never half a character. */
export function cutToBytes(text: string, most: number): string {
  const bytes = new TextEncoder().encode(text)
  if (bytes.length <= most) return text
  // As a stream: the end may lie within a letter.
  const beginning = new TextDecoder().decode(bytes.subarray(0, most), { stream: true })
  return cutText(text, beginning.length)
}
