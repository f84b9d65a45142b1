/** The 32-bit FNV-1a hash of a text's UTF-16 code units. Hashes are stored, so this must not change. */
export function fnv1a(text: string): number {
  let hash = 2_166_136_261
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 16_777_619)
  }
  return hash >>> 0
}
