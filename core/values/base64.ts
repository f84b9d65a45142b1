// Whole notes are encoded with this, so it uses the built-in functions where they exist. They are many times faster,
// but missing on phones and in older browsers.

/** Decodes base64 and base64url, with or without padding. */
export function bytesOfBase64(text: string): Uint8Array<ArrayBuffer> {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/')
  if (typeof Uint8Array.fromBase64 === 'function') return Uint8Array.fromBase64(plain)
  const characters = atob(plain)
  // `Array.from` is many times slower.
  const bytes = new Uint8Array(characters.length)
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index)
  return bytes
}

/** JavaScript engines limit the number of arguments in one call. */
const MAX_ARGUMENTS = 32_768

export function base64OfBytes(bytes: Uint8Array): string {
  if (typeof bytes.toBase64 === 'function') return bytes.toBase64()
  let characters = ''
  for (let start = 0; start < bytes.length; start += MAX_ARGUMENTS) {
    characters += String.fromCharCode(...bytes.subarray(start, start + MAX_ARGUMENTS))
  }
  return btoa(characters)
}
