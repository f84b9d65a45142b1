// Whole notes are encoded with this. Uses the browser's built-in functions where they exist, which are many times
// faster; the JavaScript engines of phones and older browsers lack them.

/** Decodes base64 and base64url, with or without padding. */
export function bytesOfBase64(text: string): Uint8Array<ArrayBuffer> {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/')
  if (typeof Uint8Array.fromBase64 === 'function') return Uint8Array.fromBase64(plain)
  const characters = atob(plain)
  // `Array.from` is many times slower.
  const bytes = new Uint8Array(characters.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at)
  return bytes
}

/** The number of arguments in a call is limited, and some engines allow only this many. */
const SLICE = 32_768

export function base64OfBytes(bytes: Uint8Array): string {
  if (typeof bytes.toBase64 === 'function') return bytes.toBase64()
  let characters = ''
  for (let start = 0; start < bytes.length; start += SLICE) {
    characters += String.fromCharCode(...bytes.subarray(start, start + SLICE))
  }
  return btoa(characters)
}
