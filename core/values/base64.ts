// Whole notes go through here. Browsers have a way of their own that takes a fraction of the time;
// phones' JavaScript and older browsers don't.

/** Reads base64 and its form for addresses, with or without the closing "=". */
export function bytesOfBase64(text: string): Uint8Array<ArrayBuffer> {
  const plain = text.replaceAll('-', '+').replaceAll('_', '/')
  if (typeof Uint8Array.fromBase64 === 'function') return Uint8Array.fromBase64(plain)
  const characters = atob(plain)
  // `Array.from` takes many times as long.
  const bytes = new Uint8Array(characters.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at)
  return bytes
}

/** A call can't have more arguments than this everywhere. */
const SLICE = 32_768

export function base64OfBytes(bytes: Uint8Array): string {
  if (typeof bytes.toBase64 === 'function') return bytes.toBase64()
  let characters = ''
  for (let start = 0; start < bytes.length; start += SLICE) {
    characters += String.fromCharCode(...bytes.subarray(start, start + SLICE))
  }
  return btoa(characters)
}
