/** The 32-bit hash of a text, over its UTF-16 code units. Stored hashes rely on it. */
export function fnv1a(text: string): number {
  let hash = 2_166_136_261
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 16_777_619)
  }
  return hash >>> 0
}
